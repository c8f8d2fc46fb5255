#include "item/job.h"

std::filesystem::path Run::Own(const std::filesystem::path& path, const std::string& link) {
  auto own = path;
  for (int i = 2; owners.try_emplace(own, link).first->second != link; ++i) {
    own = path;
    own += "_" + std::to_string(i);
  }
  return own;
}

Result FailItem(const Job& job, Progress& progress, const std::string& why) {
  progress.Status(job.Numbered(why));
  progress.Percent(0);
  return Result::kFailed;
}
