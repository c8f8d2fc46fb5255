// The looks of the program, applied to all of its windows at once.
#pragma once

#include <QColor>

inline constexpr int kSkins = 6;

struct Skin {
  QColor window;          // behind everything
  QColor card;            // where controls lie
  QColor field;           // what one types into
  QColor text, muted;     // on all three
  QColor line;            // edges
  QColor accent, strong;  // the main button and all that is switched on; the same under the mouse
  QColor on_accent;       // text on both
};

const Skin& SkinOf(int number);  // from 1 on
void ApplySkin(int number);
