// Ties the controls of a window to the settings: each names its key in the property "setting".
// A switch or list whose words in the file aren't 是 and 否 or what it shows lists them in "words".
#pragma once

#include <QWidget>
#include <filesystem>

#include "core/settings.h"

void ShowSettings(const Settings& settings, const QWidget& form);
void TakeSettings(const QWidget& form, Settings& settings);
// Makes what was entered the settings and writes their file in `folder`. When that fails, the user
// is told so in front of `window`, and all stays as it was.
bool KeepSettings(const Settings& entered, Settings& settings, const std::filesystem::path& folder,
                  QWidget* window);
// `slot` is called when a control changes.
void WatchSettings(const QWidget& form, QObject* receiver, const char* slot);
