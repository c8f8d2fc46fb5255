#pragma once

#include <QLibrary>

// Parts of the program with libraries that would slow down every start are modules. Each is loaded
// when it is first needed. Throws std::runtime_error when it can't be.
QFunctionPointer FromModule(const QString& module, const char* function);

template <class Function>
Function* FromModule(const QString& module, const char* function) {
  return reinterpret_cast<Function*>(FromModule(module, function));
}
