// What 淘宝 and 天猫 have in common with their search.
#pragma once

#include <string>

#include "collect/catalog.h"

std::string TaobaoLogIn(const std::string& link);
BrowserTask TaobaoCheck(const Page& answer);
