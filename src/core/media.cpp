#include "core/media.h"

#include <algorithm>
#include <span>

namespace {

using namespace std::string_view_literals;

struct Sign {
  size_t at;
  std::string_view bytes;
};

constexpr Sign kPictures[] = {{0, "\xFF\xD8\xFF"sv}, {0, "\x89PNG"sv}, {0, "GIF8"sv},
                              {8, "WEBP"sv},         {0, "II*\0"sv},   {0, "MM\0*"sv},
                              {4, "ftypavi"sv},      {4, "ftyphei"sv}, {4, "ftypmif1"sv},
                              {0, "\0\0\1\0"sv},     {0, "\xFF\x0A"sv}};

constexpr Sign kVideos[] = {{4, "ftyp"sv},
                            {4, "moov"sv},
                            {4, "mdat"sv},
                            {4, "free"sv},
                            {4, "wide"sv},
                            {0, "\x1A\x45\xDF\xA3"sv},
                            {0, "FLV"sv},
                            {8, "AVI "sv},
                            {0, "\0\0\1\xBA"sv},
                            {0, "\0\0\1\xB3"sv},
                            {0, "\x30\x26\xB2\x75"sv},
                            {0, "\x47\x40"sv}};

bool HasSign(std::string_view bytes, std::span<const Sign> signs) {
  return std::ranges::any_of(signs, [&](const Sign& sign) {
    return bytes.size() > sign.at && bytes.substr(sign.at).starts_with(sign.bytes);
  });
}

}  // namespace

bool IsPictureData(std::string_view bytes) {
  // Many a text begins with the letters of a BMP.
  const bool is_bmp =
      bytes.starts_with("BM") && bytes.substr(2).substr(0, 8).ends_with("\0\0\0\0"sv);
  return is_bmp || HasSign(bytes, kPictures);
}

bool IsVideoData(std::string_view bytes) {
  return HasSign(bytes, kVideos) && !IsPictureData(bytes);
}
