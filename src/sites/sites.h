#pragma once

#include <string_view>

#include "item/site.h"

// The shop whose reader an item's link needs. Nothing: no shop claims it, or its reader is missing.
const Site* FindSite(std::string_view link);
