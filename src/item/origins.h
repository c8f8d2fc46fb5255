#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

// Which picture each file of a folder is. It is kept with the folder itself, where the disk can, so
// that another run into it fetches only what is missing, and what the user edited stays.
class Origins {
 public:
  explicit Origins(std::filesystem::path folder);  // empty: nothing is known or kept

  // The file that a picture has from an earlier run, and at which of its places it was found.
  struct Known {
    std::filesystem::path path = {};  // empty: none
    size_t place = 0;
  };
  Known Find(const std::string& source) const;
  // Files that must stay: the user's own, or edited since.
  const std::vector<std::filesystem::path>& OfUser() const { return of_user_; }
  // One of them that holds just these bytes.
  std::filesystem::path WithBytes(std::string_view bytes) const;

  void Note(const Known& file, const std::string& source);
  void Forget(const std::filesystem::path& path);  // another picture takes its place
  void Keep() const;

 private:
  struct File {
    std::string name, key;
    std::uintmax_t size;
    size_t place;
  };
  bool IsUsers(const std::filesystem::directory_entry& entry) const;
  bool Keep(size_t count) const;

  const std::filesystem::path folder_;
  std::vector<File> files_;
  std::vector<std::filesystem::path> of_user_;
};

// What a folder or file was made for, an item or a link, is kept with it: many have the same name.
void KeepOwner(const std::filesystem::path& path, const std::string& owner);
// Whether an earlier run made what lies there for another one.
bool HasOtherOwner(const std::filesystem::path& path, const std::string& owner);
