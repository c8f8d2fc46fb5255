#include <archive.h>
#include <archive_entry.h>

#include <algorithm>
#include <array>
#include <memory>
#include <stdexcept>

#include "app/net/net.h"
#include "core/files.h"

namespace fs = std::filesystem;

namespace {

constexpr auto kDamaged = "压缩包已损坏！";

bool StaysInside(const fs::path& path) {
  return path.is_relative() && std::ranges::find(path, "..") == path.end();
}

void WriteEntry(archive* zip, archive_entry* entry, const fs::path& path) {
  WholeFile file(path);
  std::array<char, 1 << 16> bytes{};
  la_ssize_t size = 0;
  while ((size = archive_read_data(zip, bytes.data(), bytes.size())) > 0)
    file.Write({bytes.data(), static_cast<size_t>(size)});
  if (size < 0) throw std::runtime_error(kDamaged);
  file.Finish();
  constexpr auto kRun = fs::perms::owner_exec | fs::perms::group_exec | fs::perms::others_exec;
  if ((archive_entry_perm(entry) & 0100) != 0) fs::permissions(path, kRun, fs::perm_options::add);
}

}  // namespace

void Unzip(std::string_view archive, const fs::path& folder) {
  const std::unique_ptr<struct archive, decltype(&archive_read_free)> zip(archive_read_new(),
                                                                          archive_read_free);
  archive_read_support_format_zip_seekable(zip.get());
  archive_read_open_memory(zip.get(), archive.data(), archive.size());
  archive_entry* entry = nullptr;
  int result = 0;
  while ((result = archive_read_next_header(zip.get(), &entry)) == ARCHIVE_OK) {
    const char* const name = archive_entry_pathname_utf8(entry);
    if (name == nullptr) throw std::runtime_error(kDamaged);
    const auto type = archive_entry_filetype(entry);
    if ((type != AE_IFREG && type != AE_IFDIR) || !StaysInside(name))
      throw std::runtime_error(std::string("压缩包里有不安全的文件：") + name);
    if (type == AE_IFDIR)
      fs::create_directories(folder / name);
    else
      WriteEntry(zip.get(), entry, folder / name);
  }
  if (result != ARCHIVE_EOF) throw std::runtime_error(kDamaged);
}
