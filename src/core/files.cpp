#include "core/files.h"

#include <fstream>
#include <sstream>

void WriteWholeFile(const std::filesystem::path& path, std::string_view bytes) {
  std::ofstream(path) << bytes;
}

std::string ReadWholeFile(const std::filesystem::path& path) {
  std::ostringstream out;
  out << std::ifstream(path, std::ios::binary).rdbuf();
  return out.str();
}
