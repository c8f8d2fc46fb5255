#pragma once

#include <filesystem>

#include "core/settings.h"

class QWidget;

// Asks which reviews are downloaded. When the user saves, `settings` change, and their files in
// `folder`.
void EditReviewSettings(QWidget* parent, Settings& settings, const std::filesystem::path& folder);
