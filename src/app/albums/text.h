#pragma once

#include <QRegularExpression>

#include "app/shared/text.h"

// Whether a text matches a pattern of the sites' tables.
inline bool Fits(const QString& text, std::string_view pattern) {
  return text.contains(QRegularExpression(Text(pattern)));
}
