#pragma once

#include <filesystem>
#include <string_view>

// Unpacks an archive of folders and ordinary files. One that holds anything else, is damaged, or
// would write outside the folder throws std::runtime_error with a text for the user.
void Unzip(std::string_view archive, const std::filesystem::path& folder);
