#include "item/origins.h"

#include <sys/xattr.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <span>
#include <sstream>

#include "core/files.h"
#include "item/package.h"

namespace fs = std::filesystem;

namespace {

constexpr const char *kFiles = "user.corvalo.origins", *kOwner = "user.corvalo.owner";

std::string ReadNote(const fs::path& path, const char* name) {
  std::array<char, 1 << 16> text;
  const auto size = getxattr(path.c_str(), name, text.data(), text.size());
  return {text.data(), static_cast<size_t>(std::max<ssize_t>(size, 0))};
}

bool WriteNote(const fs::path& path, const char* name, const std::string& text) {
  return setxattr(path.c_str(), name, text.data(), text.size(), 0) == 0;
}

// Many disks have only 4 KB for all that is kept with a folder, and most names are much alike.
std::string Packed(const std::string& text) {
  auto size = compressBound(text.size());
  std::string packed(size, '\0');
  compress(reinterpret_cast<Bytef*>(packed.data()), &size,
           reinterpret_cast<const Bytef*>(text.data()), text.size());
  packed.resize(size);
  return packed;
}

std::string Unpacked(const std::string& packed) {
  uLongf size = packed.empty() ? 0 : 1 << 20;  // none of ours is larger
  std::string text(size, '\0');
  const bool good =
      uncompress(reinterpret_cast<Bytef*>(text.data()), &size,
                 reinterpret_cast<const Bytef*>(packed.data()), packed.size()) == Z_OK;
  text.resize(good ? size : 0);
  return text;
}

std::string Key(const std::string& source) { return PackagePictureName(source).substr(0, 8); }

std::uintmax_t SizeOf(const fs::path& path) {
  std::error_code none;
  const auto size = fs::file_size(path, none);
  return none ? 0 : size;
}

}  // namespace

Origins::Origins(fs::path folder) : folder_(std::move(folder)) {
  std::istringstream lines(Unpacked(ReadNote(folder_, kFiles)));
  for (File file;
       lines >> file.key >> file.size >> file.place && std::getline(lines.ignore(), file.name);)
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
           return file.size == size && file.name == name;
         });
}

Origins::Known Origins::Find(const std::string& source) const {
  if (files_.empty()) return {};
  const auto file = std::ranges::find(files_, Key(source), &File::key);
  if (file == files_.end()) return {};
  return {folder_ / file->name, file->place};
}

fs::path Origins::WithBytes(std::string_view bytes) const {
  const auto same = std::ranges::find_if(of_user_, [&](const fs::path& path) {
    return SizeOf(path) == bytes.size() && ReadWholeFile(path) == bytes;
  });
  return same == of_user_.end() ? fs::path() : *same;
}

void Origins::Note(const Known& file, const std::string& source) {
  const auto name = file.path.lexically_relative(folder_).string();
  const auto key = Key(source);
  const auto known = std::ranges::find(files_, key, &File::key);
  if (known != files_.end() && known->name == name) return;  // with the size that it had from us
  std::erase_if(files_, [&](const File& one) { return one.key == key; });
  files_.push_back({name, key, SizeOf(file.path), file.place});
}

void Origins::Forget(const fs::path& path) {
  const auto name = path.lexically_relative(folder_);
  std::erase_if(files_, [&](const File& file) { return file.name == name; });
}

// Where there is no room for all, the rest is fetched again.
void Origins::Keep() const {
  if (folder_.empty()) return;
  for (auto count = files_.size(); count > 0 && !Keep(count); count -= count / 8 + 1)
    if (errno != ENOSPC && errno != E2BIG) return;
}

bool Origins::Keep(size_t count) const {
  std::string text;
  for (const auto& [name, key, size, place] : std::span(files_).first(count))
    text += key + " " + std::to_string(size) + " " + std::to_string(place) + " " + name + "\n";
  return WriteNote(folder_, kFiles, Packed(text));
}

void KeepOwner(const fs::path& path, const std::string& owner) { WriteNote(path, kOwner, owner); }

bool HasOtherOwner(const fs::path& path, const std::string& owner) {
  const auto known = ReadNote(path, kOwner);
  return !known.empty() && !owner.empty() && known != owner;
}
