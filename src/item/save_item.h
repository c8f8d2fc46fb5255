// Saves items: asks the shop's reader what there is, fetches it, and writes the item's folder.
#pragma once

#include <stop_token>

#include "core/settings.h"
#include "core/web.h"
#include "item/job.h"
#include "item/site.h"

Result SaveItem(const Site& site, const Job& job, const Settings& settings, Web& web,
                Progress& progress, Run& run, const std::stop_token& stop);

// Saves the one file that a link points to, without a folder of its own.
Result SaveFile(const Job& job, const Settings& settings, Web& web, Progress& progress, Run& run,
                const std::stop_token& stop);
