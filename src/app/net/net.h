// What asks servers and opens new versions of the program. It is a module, because its libraries
// bring thirty others, which made every start a fifth longer.
#pragma once

#include <filesystem>
#include <stop_token>
#include <string>
#include <string_view>

#include "core/browser.h"

extern "C" {

Web* MakeHttpWeb(std::stop_token stop, Browser* browser);

// Whether it was signed for the key, an Ed25519 one in the form that openssl prints.
bool IsSigned(std::string_view bytes, std::string_view signature, const std::string& key);

// Unpacks an archive of folders and ordinary files. One that holds anything else, is damaged, or
// would write outside the folder throws std::runtime_error with a text for the user.
void Unzip(std::string_view archive, const std::filesystem::path& folder);
}
