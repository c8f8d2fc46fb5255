#pragma once

#include <QPlainTextEdit>
#include <map>
#include <string>
#include <vector>

// The box for links. It takes dropped files, keeps its text clean, and marks the lines of a run.
class UrlList : public QPlainTextEdit {
  Q_OBJECT

 public:
  explicit UrlList(QWidget* parent = nullptr);

  std::string Text() const { return toPlainText().toStdString(); }
  // All changes can be undone.
  void SetLines(const std::vector<std::string>& lines);
  void Clean();
  void Add(const QString& text);
  void Remove(const QString& line);
  void WatchClipboard(bool on);  // takes the links that are copied anywhere

  void MarkCurrent(const QString& line);
  void MarkFailed(const QString& line, const QString& why);
  void ForgetMarks();

 signals:
  void DoubleClicked();
  void NotReadable(const QString& file);

 protected:
  bool event(QEvent* event) override;
  void changeEvent(QEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  bool canInsertFromMimeData(const QMimeData* data) const override;
  void insertFromMimeData(const QMimeData* data) override;

 private:
  struct Failure {
    QTextCursor line;
    QString why;
  };

  QTextCursor Find(const QString& line) const;  // without a selection: it isn't there
  void Drop(const QString& file);
  void ShowMarks();

  QMetaObject::Connection clipboard_;
  QTextCursor current_;
  std::vector<Failure> failures_;
};
