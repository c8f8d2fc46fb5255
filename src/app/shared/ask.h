// Short messages. They don't hold up the program while nobody answers.
#pragma once

#include <QMessageBox>
#include <functional>

// Is gone when it closes.
QMessageBox* MessageBox(QWidget* parent, const QString& text, QMessageBox::StandardButtons buttons);

void Tell(QWidget* parent, const QString& text);
void Ask(QWidget* parent, const QString& question, const std::function<void()>& when_yes);
