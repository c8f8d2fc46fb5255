// A server that fetches pages which this computer doesn't get.
#pragma once

#include <string>

#include "core/settings.h"
#include "core/web.h"

// The page, or nothing where no server is set or none answers in time.
std::string RelayedPage(const std::string& url, const AlbumServices& services, Web& web);
