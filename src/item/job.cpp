#include "item/job.h"

#include "core/files.h"

namespace fs = std::filesystem;

fs::path Run::Own(const fs::path& path, const std::string& link, const std::string& ending) {
  fs::path own = path.string() + ending;
  for (int i = 2; owners.try_emplace(NameKey(own), link).first->second != link; ++i)
    own = path.string() + "_" + std::to_string(i) + ending;
  return own;
}

Result FailItem(const Job& job, Progress& progress, const std::string& why) {
  progress.Status(job.Numbered(why));
  progress.Percent(0);
  return Result::kFailed;
}

Result FailItem(const Job& job, Progress& progress, const fs::filesystem_error& error) {
  return FailItem(job, progress, "保存失败！" + NotWritten(error));
}
