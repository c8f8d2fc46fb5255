#pragma once

#include <QDialog>
#include <memory>

// A dialog from a form of Designer, gone when it closes. Whoever still needs the form keeps it.
template <class Form>
std::pair<QDialog*, std::shared_ptr<Form>> NewDialog(QWidget* parent) {
  auto* dialog = new QDialog(parent);
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  auto form = std::make_shared<Form>();
  form->setupUi(dialog);
  return {dialog, std::move(form)};
}
