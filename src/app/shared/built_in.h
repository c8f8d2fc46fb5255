#pragma once

#include <QFile>

// What stands in a file that was built into the program.
inline QByteArray BuiltIn(const QString& name) {
  QFile file(":/" + name);
  return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}
