// For runs that play with the settings of somebody else.
#pragma once

void ConfigIni_Hold();  // from here on config.ini is not written any more
