// The page "Backups" of the options: restores earlier progress at the next start.
#pragma once

void BackupsPage_Open();
