// Ties the controls of a window to the settings: each names its key in the property "setting".
#pragma once

#include <QWidget>

#include "core/settings.h"

void ShowSettings(const Settings& settings, const QWidget& form);
void TakeSettings(const QWidget& form, Settings& settings);
// `slot` is called when a control changes.
void WatchSettings(const QWidget& form, QObject* receiver, const char* slot);
