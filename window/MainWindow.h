// The window of the program: the drawings, the command line below them, and a few things to click that stand
// for keys and typed commands. What the core knows is copied whenever it waits, so nothing half changed is
// ever seen.
#pragma once

#include "commandline/command_line.h"
#include "host/face.h"
#include "pal/Seat.h"
#include "window/CommandLineView.h"

#include <QElapsedTimer>
#include <QWidget>

class Canvas;
class ContextBar;
class HostApplication;
class MenuBar;
class PropertiesBar;
class QLabel;
class QProgressBar;
class QPushButton;
class QStackedLayout;
class QTabBar;
class QToolButton;
class ScrolledDrawing;
class StartPage;
class Suggestions;

class MainWindow final : public QWidget, public Face, public IZrApCommandLineTextWindow
{
public:
    MainWindow();
    ~MainWindow() override;

    void serve(HostApplication& host); // from now on
    void refresh();                    // the core waits
    void showWork();                   // the core doesn't wait, and hasn't for a while
    void refreshForDialog();           // it asks, and will wait for the answer
    QString takeTypedAhead();          // that answer, up to Enter, if the program was busy before it asked
    QSize canvasSize() const;          // in pixels of the screen
    zr::Seat::Screen screenNow() const;
    Canvas& canvas() { return *m_canvas; }
    CommandLineView& commandLine() { return *m_commandLine; }

    void cameToFront(DrawingWindow* window) override;
    void pictureChanged(const DrawingWindow& window, const PixelRect* changed, int count) override;
    bool seesPictures() const override { return true; }
    bool paintNow(const DrawingWindow& window) override;
    void coordinatesChanged(const std::wstring& text) override;
    void statusChanged(const std::wstring& text) override;
    void layoutsChanged() override { m_layoutsAreOld = true; }
    void busyChanged(bool isBusy) override;
    void progressChanged(const std::wstring& what, double part) override;
    void progressEnded() override;
    bool showsCommands() override;

    void cursorChanged() override {}
    void show(int mode) override; // its lists show themselves
    void toggle() override { m_commandLine->toggleHeight(); }
    using QWidget::show;

protected:
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override; // of the tabs of layouts, which are dragged

private:
    struct Switch {
        QToolButton* button;
        bool (*isOn)();
    };

    QWidget* makeStatusLine();
    void followSize(); // of the canvas and of the screen that it is on
    void takeFromMenus();
    void takeFromDrawing();     // what is scrolled, pressed and dropped there
    void takeFromCommandLine(); // what is clicked there
    void refreshDrawings();
    void refreshLayouts();
    void refreshHint();
    void refreshSettings();
    void tell(const QString& text); // in the status line, as far as there is room
    void refreshLine();
    void refreshSuggestions();
    void refreshPointer();
    void whenCoreWaits(std::function<void()> step); // for what changes which drawings are open
    void dragOut();                                 // of the window
    void dragInto(int drawing);                     // from 1
    void run(const wchar_t* command);               // in the drawing in front, where none runs
    // There, after whatever runs is cancelled; by the second time nothing stays selected.
    void type(const std::wstring& text, int cancels = 2);
    void showLayoutMenu(const QPoint& place); // on their tabs
    void moveLayout(const QString& label);    // to where its tab was dragged

    HostApplication* m_host = nullptr;
    const DrawingWindow* m_front = nullptr;
    MenuBar* m_menus;
    QTabBar* m_drawings;
    QStackedLayout* m_pages;
    StartPage* m_startPage; // in place of a drawing
    Canvas* m_canvas;
    ScrolledDrawing* m_scrolled; // the canvas is in it
    PropertiesBar* m_properties;
    ContextBar* m_context; // in its place while a command has one
    QTabBar* m_layouts;
    CommandLineView* m_commandLine;
    Suggestions* m_suggestions; // over the drawing, so that it keeps its size
    QString m_suggestedFor;     // what was typed then
    QString m_hint;
    QLabel *m_coordinates, *m_status;
    QProgressBar* m_progress;
    QPushButton* m_stop;
    std::vector<Switch> m_switches;
    int m_moreRows = 0; // of the bar, which the drawing has made room for
    QString m_unfinished;
    void* m_pointer = nullptr;
    std::vector<ZrString> m_shownLayouts;
    bool m_layoutsAreOld = true; // or their pictures
    QString m_heldLayout;        // whose tab the mouse holds
    bool m_wasCommandActive = false;
    bool m_historyIsOld = true;
    bool m_isOtherInFront = true; // than the pointer was told to
    QElapsedTimer m_glided;       // since the view moved by itself
    QElapsedTimer m_lastClosing;  // of a drawing, by the cross of its tab
    bool m_isBusy = false;
};
