#pragma once

#include <QIcon>

// A line drawing from icons/, always in the colour of the texts around it.
QIcon Icon(const QString& name);
