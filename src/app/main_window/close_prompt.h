#pragma once

#include <functional>

#include "core/settings.h"

class QWidget;

// Asks whether closing waits for the run. `then` gets the choice and whether it is to be kept.
void AskHowToClose(QWidget* parent, Settings::Closing kept, bool running,
                   const std::function<void(Settings::Closing choice, bool keep)>& then);
