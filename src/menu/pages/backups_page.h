// The page "Backups" of the options: earlier progress comes back with the next start.
#pragma once

void BackupsPage_Open();
