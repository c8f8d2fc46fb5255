#include "core/encoding.h"

#include <iconv.h>

#include <algorithm>
#include <boost/regex.hpp>

namespace {

std::string Converted(std::string_view bytes, const char* from, const char* to) {
  const auto converter = iconv_open(to, from);
  if (converter == reinterpret_cast<iconv_t>(-1)) return std::string(bytes);
  std::string out(bytes.size() * 2 + 16, '\0');
  char* in = const_cast<char*>(bytes.data());  // iconv doesn't write there
  size_t in_left = bytes.size(), done = 0;
  while (in_left > 0) {
    char* to_write = out.data() + done;
    size_t out_left = out.size() - done;
    const auto result = iconv(converter, &in, &in_left, &to_write, &out_left);
    done = out.size() - out_left;
    if (result != static_cast<size_t>(-1)) break;
    if (errno == E2BIG) {
      out.resize(out.size() * 2);
    } else {  // a byte that belongs to no character
      if (done + 1 > out.size()) out.resize(out.size() * 2);
      out[done++] = '?';
      ++in;
      --in_left;
    }
  }
  iconv_close(converter);
  out.resize(done);
  return out;
}

// The length of the character that begins here.
size_t CharacterLength(std::string_view text) {
  size_t length = 1;
  while (length < text.size() && (text[length] & 0xC0) == 0x80) ++length;
  return length;
}

}  // namespace

bool IsUtf8(std::string_view bytes) {
  for (size_t i = 0; i < bytes.size();) {
    const unsigned char c = bytes[i++];
    const int more = c < 0x80 ? 0 : c >> 5 == 6 ? 1 : c >> 4 == 14 ? 2 : c >> 3 == 30 ? 3 : -1;
    if (more < 0 || (c & 0xFE) == 0xC0) return false;
    for (int k = 0; k < more; ++k, ++i)
      if (i == bytes.size() || (bytes[i] & 0xC0) != 0x80) return false;
  }
  return true;
}

std::string PageBytesToText(std::string_view bytes, std::string_view content_type) {
  if (bytes.starts_with("\xEF\xBB\xBF")) return std::string(bytes.substr(3));
  if (bytes.starts_with("\xFF\xFE")) return Converted(bytes.substr(2), "UTF-16LE", "UTF-8");
  if (bytes.starts_with("\xFE\xFF")) return Converted(bytes.substr(2), "UTF-16BE", "UTF-8");

  static const boost::regex kCharset(R"(charset\s*=\s*["']?\s*([\w-]+))", boost::regex::icase);
  static const boost::regex kMeta(R"(<meta[^>]*charset\s*=\s*["']?\s*([\w-]+))",
                                  boost::regex::icase);
  boost::cmatch match;
  const auto head = bytes.substr(0, 4096);
  const bool named = boost::regex_search(content_type.begin(), content_type.end(), match, kCharset) ||
                     boost::regex_search(head.begin(), head.end(), match, kMeta);
  std::string charset = named ? match.str(1) : IsUtf8(bytes) ? "UTF-8" : "GB18030";
  std::ranges::transform(charset, charset.begin(), [](unsigned char c) { return std::toupper(c); });
  if (charset == "UTF-8" || charset == "UTF8") {
    if (IsUtf8(bytes)) return std::string(bytes);
    charset = "UTF-8";
  }
  if (charset.starts_with("GB")) charset = "GB18030";
  return Converted(bytes, charset.c_str(), "UTF-8");
}

std::string Utf8BytesToGbk(std::string_view text) { return Converted(text, "UTF-8", "GB18030"); }
std::string GbkToUtf8(std::string_view bytes) { return Converted(bytes, "GB18030", "UTF-8"); }

size_t GbkLength(std::string_view text) {
  size_t length = 0;
  for (const char c : text)
    length += (c & 0x80) == 0 ? 1 : (c & 0xC0) == 0xC0 ? 2 : 0;
  return length;
}

std::string CutToGbkLength(std::string_view text, size_t length) {
  size_t at = 0;
  for (size_t used = 0; at < text.size(); at += CharacterLength(text.substr(at))) {
    used += (text[at] & 0x80) == 0 ? 1 : 2;
    if (used > length) break;
  }
  return std::string(text.substr(0, at));
}

std::string CutToBytes(std::string_view text, size_t bytes) {
  if (text.size() <= bytes) return std::string(text);
  while (bytes > 0 && (text[bytes] & 0xC0) == 0x80) --bytes;
  return std::string(text.substr(0, bytes));
}
