// Saves the items of an import package, this program's or another's: each gets its folder, and all
// of them a new package beside these.
#pragma once

#include <stop_token>

#include "core/settings.h"
#include "core/web.h"
#include "item/job.h"

// The job's link is the package's path.
Result SavePackageList(const Job& job, const Settings& settings, Web& web, Progress& progress,
                       Run& run, const std::stop_token& stop);
