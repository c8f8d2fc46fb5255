#pragma once

#include <filesystem>

#include "core/settings.h"

class QWidget;

// Explains what to do when a security program takes this one for a virus. The user can ask not to
// see it again. The keyboard stays where it was.
QWidget* ShowSecurityNotice(QWidget* parent, Settings& settings,
                            const std::filesystem::path& folder);
