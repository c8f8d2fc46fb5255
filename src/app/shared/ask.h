// Short messages. They don't hold up the program while nobody answers.
#pragma once

#include <QMessageBox>
#include <functional>

// Is gone when it closes.
QMessageBox* MessageBox(QWidget* parent, const QString& text, QMessageBox::StandardButtons buttons);

void Tell(QWidget* parent, const QString& text);
void Ask(QWidget* parent, const QString& question, const std::function<void()>& when_yes);

// Writes lines to a file that the user chooses, and calls back when they are there.
void SaveLines(QWidget* parent, const QString& title, const std::string& lines,
               const std::function<void()>& then);
