#pragma once

#include <filesystem>

#include "app/main_window/main_window.h"

// Opens the main window and returns when the user has left. The user's settings and lists lie in
// `folder`.
int RunProgram(int argc, char** argv, const std::filesystem::path& folder, const WebMaker& web);
