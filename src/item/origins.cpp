#include "item/origins.h"

#include <sys/xattr.h>

#include <algorithm>
#include <array>
#include <sstream>

#include "core/files.h"
#include "item/package.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kAttribute = "user.corvalo.origins";

// Short, because many disks have only 4 KB for all that is kept with a folder.
std::string Key(const std::string& source) { return PackagePictureName(source).substr(0, 8); }

std::uintmax_t SizeOf(const fs::path& path) {
  std::error_code none;
  const auto size = fs::file_size(path, none);
  return none ? 0 : size;
}

}  // namespace

Origins::Origins(fs::path folder) : folder_(std::move(folder)) {
  std::array<char, 1 << 16> text{};
  const auto size = getxattr(folder_.c_str(), kAttribute, text.data(), text.size());
  std::istringstream lines(std::string(text.data(), std::max<ssize_t>(size, 0)));
  for (File file; lines >> file.key >> file.size && std::getline(lines.ignore(), file.name);)
    if (SizeOf(folder_ / file.name) > 0) files_.push_back(file);  // a power cut may have emptied it
  std::error_code none;
  for (fs::directory_iterator at(folder_, none), end; at != end; at.increment(none))
    if (at->is_regular_file(none) && IsUsers(*at)) of_user_.push_back(at->path());
}

bool Origins::IsUsers(const fs::directory_entry& entry) const {
  const auto size = SizeOf(entry.path());
  const auto name = entry.path().filename().string();
  const bool is_picture = ImageExtensionFromUrl(name) == entry.path().extension();
  return is_picture && size > 0 && std::ranges::none_of(files_, [&](const File& file) {
           return file.size == size && file.name == entry.path().filename();
         });
}

fs::path Origins::Find(const std::string& source) const {
  if (files_.empty()) return {};
  const auto file = std::ranges::find(files_, Key(source), &File::key);
  return file == files_.end() ? fs::path() : folder_ / file->name;
}

std::vector<fs::path> Origins::OfUser() const { return of_user_; }

fs::path Origins::WithBytes(std::string_view bytes) const {
  const auto same = std::ranges::find_if(of_user_, [&](const fs::path& path) {
    return SizeOf(path) == bytes.size() && ReadWholeFile(path) == bytes;
  });
  return same == of_user_.end() ? fs::path() : *same;
}

void Origins::Note(const fs::path& path, const std::string& source) {
  const auto name = path.lexically_relative(folder_).string();
  const auto key = Key(source);
  const auto known = std::ranges::find(files_, key, &File::key);
  if (known != files_.end() && known->name == name) return;  // with the size that it had from us
  std::erase_if(files_, [&](const File& file) { return file.key == key; });
  files_.push_back({name, key, SizeOf(path)});
}

void Origins::Keep() const {
  if (folder_.empty()) return;
  std::string text;
  for (const auto& [name, key, size] : files_)
    text += key + " " + std::to_string(size) + " " + name + "\n";
  const auto keep = [&] {
    return setxattr(folder_.c_str(), kAttribute, text.data(), text.size(), 0) == 0;
  };
  constexpr size_t kLeastRoom = 3000;
  if (keep() || text.size() <= kLeastRoom) return;
  text.resize(text.rfind('\n', kLeastRoom) + 1);
  keep();  // the rest is fetched again
}
