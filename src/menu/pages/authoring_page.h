// The page "Authoring" of the options.
#pragma once

void AuthoringPage_Open();
