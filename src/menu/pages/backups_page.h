// The page "Backups" of the options.
#pragma once

void BackupsPage_Open();
