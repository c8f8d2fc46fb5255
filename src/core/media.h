// What files are by their first bytes. Servers send pages and notes under any name and type.
#pragma once

#include <string_view>

bool IsPictureData(std::string_view bytes);
bool IsVideoData(std::string_view bytes);
