#pragma once

#include <string_view>

#include "core/settings.h"
#include "item/site.h"

// The shop whose reader an item's link needs. What no shop claims belongs to the marketplace.
const Site& FindSite(std::string_view link, const Settings& settings = {});
