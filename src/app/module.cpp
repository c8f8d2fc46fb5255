#include "app/module.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <stdexcept>

QFunctionPointer FromModule(const QString& module, const char* function) {
  // In the build the modules lie below the program, installed beside its folder.
  QLibrary library;
  for (const auto* place : {"/lib/corvalo/", "/../lib/corvalo/"}) {
    library.setFileName(QCoreApplication::applicationDirPath() + place + module);
    if (QFileInfo::exists(library.fileName() + ".so")) break;
  }
  if (const auto found = library.resolve(function)) return found;
  throw std::runtime_error(library.errorString().toStdString());
}
