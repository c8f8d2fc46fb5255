#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>

#include "core/files.h"
#include "item/job.h"
#include "item/names.h"

// The files of one item and how far its work is. No file replaces another of the same item.
class ItemFiles {
 public:
  ItemFiles(std::filesystem::path folder, const Names& names, Progress& progress)
      : folder_(std::move(folder)), names_(names), progress_(progress) {}

  std::filesystem::path KindFolder(Kind kind) const { return folder_ / names_.KindFolder(kind); }
  // Where the next picture or video of the kind goes.
  std::filesystem::path NewPath(Kind kind, const std::string& name, const std::string& extension);
  std::filesystem::path NextPicture(Kind kind, const std::string& value, const std::string& url,
                                    const std::string& extension);
  // An older file that must stay.
  void Reserve(const std::filesystem::path& path) { older_.insert(NameKey(path)); }
  bool IsNew(const std::filesystem::path& path) const { return taken_.contains(NameKey(path)); }
  // A file is there. Pictures also move the numbers on.
  void Count();
  void CountPicture(Kind kind);
  // The same for what an earlier run has saved.
  void CountOlder() { has_any_ = true; }
  void CountOlderPicture(Kind kind);
  bool HasAny() const { return has_any_; }

  // How many parts there will be, and that one more is through, whatever became of it.
  void Expect(size_t parts) { expected_ += static_cast<int>(parts); }
  void Step();

 private:
  const std::filesystem::path folder_;
  const Names& names_;
  Progress& progress_;
  std::set<std::string> taken_, older_;
  std::map<Kind, int> kept_;
  bool has_any_ = false;
  int pictures_ = 0, saved_ = 0, steps_ = 0, expected_ = 0;
};
