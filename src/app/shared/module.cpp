#include "app/shared/module.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <stdexcept>

QFunctionPointer FromModule(const QString& module, const char* function) {
  // In the build the modules lie below the program, installed beside its folder.
  auto file = QCoreApplication::applicationDirPath() + "/lib/corvalo/" + module + ".so";
  if (!QFileInfo::exists(file))
    file = QCoreApplication::applicationDirPath() + "/../lib/corvalo/" + module + ".so";
  QLibrary library(file);
  if (const auto found = library.resolve(function)) return found;
  throw std::runtime_error(library.errorString().toStdString());
}
