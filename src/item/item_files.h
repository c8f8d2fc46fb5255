#pragma once

#include <filesystem>
#include <map>
#include <set>
#include <string>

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
  // A file is there. Pictures also move the numbers on.
  void Count();
  void CountPicture(Kind kind);
  int Saved() const { return saved_; }

  // How many parts there will be, and that one more is through, whatever became of it.
  void Expect(size_t parts) { expected_ += static_cast<int>(parts); }
  void Step();

 private:
  const std::filesystem::path folder_;
  const Names& names_;
  Progress& progress_;
  std::set<std::filesystem::path> taken_;
  std::map<Kind, int> kept_;
  int pictures_ = 0, saved_ = 0, steps_ = 0, expected_ = 0;
};
