// All that a shop's reader needs.
#pragma once

#include "core/address.h"
#include "core/html.h"
#include "core/text.h"
#include "item/site.h"

// The choices of pages that hold them as {"pic":"img.shop.cn/1.jpg","text":"红色"}.
std::vector<Picture> PictureRecords(std::string_view text);
