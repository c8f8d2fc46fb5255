#pragma once

#include <span>
#include <string_view>

#include "albums/site.h"

// Each album site has a tool in the menu. A button of the main window may open it by its name, too.
struct AlbumMenuItem {
  std::string_view name, caption;
  const AlbumSite* site;
};
extern const std::span<const AlbumMenuItem> kAlbumMenu;
