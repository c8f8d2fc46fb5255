// Saves items: asks the shop's reader what there is, fetches it, and writes the item's folder.
#pragma once

#include <filesystem>
#include <map>
#include <stop_token>
#include <string>

#include "core/settings.h"
#include "core/web.h"
#include "item/site.h"

// One line of the URL list.
struct Job {
  std::string link;   // ready to be asked for
  std::string group;  // the folder that a header line opened; empty: none
  int row = 1, total = 1;
  int position = 1;  // in its group, else in the run

  std::string Ordinal() const { return std::to_string(row) + "/" + std::to_string(total); }
};

// Done: all that was wanted and exists is saved. Incomplete: something may come at another time.
enum class Result { kDone, kIncomplete, kFailed, kStopped };

// What a person sees of the work. Called from the worker's thread.
class Progress {
 public:
  virtual ~Progress() = default;
  virtual void Status(const std::string& text) = 0;
  virtual void Counter(const std::string& text) = 0;
  virtual void Percent(int percent) = 0;
};

// What the items of one run share.
struct Run {
  std::filesystem::path folder;  // where the items' folders and the run's tables lie
  std::map<std::filesystem::path, std::string> owners;  // folders that this run made, by the link
};

Result SaveItem(const Site& site, const Job& job, const Settings& settings, Web& web,
                Progress& progress, Run& run, std::stop_token stop);

// Saves the one file that a link points to, without a folder of its own.
Result SaveFile(const Job& job, const Settings& settings, Web& web, Progress& progress, Run& run,
                std::stop_token stop);
