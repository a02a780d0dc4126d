// What is dragged over the drawing from elsewhere. Modules may take it; the rest goes to whoever is told
// here.
#pragma once

#include "window/text.h"

#include "clipboard/dropped_files.h"

#include <QPoint>
#include <QWidget>

#include <functional>
#include <memory>

class COleDataObject;
class QDragEnterEvent;
class QDragMoveEvent;
class QDropEvent;
class QFrame;
class QLabel;
class QMimeData;

class Drops final
{
public:
    explicit Drops(QWidget& canvas);
    ~Drops();
    Drops(const Drops&) = delete;
    Drops& operator=(const Drops&) = delete;

    // Pixels of the drawing.
    void enter(QDragEnterEvent& event, QPoint pixel);
    void move(QDragMoveEvent& event, QPoint pixel);
    void leave();
    void drop(QDropEvent& event, QPoint pixel);

    std::function<void(const QStringList& files, QPoint pixel, DropMeans means)> onFiles;
    std::function<void(const QString& text, QPoint pixel)> onText;
    std::function<void(const QByteArray& drawing, QPoint pixel)> onObjects; // of another run of the program

private:
    bool isTaken(QDragMoveEvent& event, QPoint pixel, bool begins);
    void showDrawing(const QMimeData& data);
    void placeHint(const QDropEvent& event);

    QWidget& m_canvas;
    QFrame* const m_hint; // the drawing that comes, and what becomes of it
    QLabel *const m_picture, *const m_words;
    std::unique_ptr<COleDataObject> m_data; // for modules; null: none wants any
};
