// Now and then 淘宝 and 天猫 want to see a human, or somebody whom they know.
#pragma once

#include "collect/catalog.h"

BrowserTask TaobaoCheck(const Page& answer);
