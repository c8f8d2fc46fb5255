#pragma once

#include <functional>

#include "app/tools/long_picture.h"

class QWidget;

// Lets the user change how large one picture is and where it stands. `then` gets it.
void EditPiece(QWidget* parent, const Piece& piece, std::function<void(const Piece&)> then);
