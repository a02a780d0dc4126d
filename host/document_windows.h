// The windows of the program: one frame, and one window inside it for each open drawing. Nobody sees
// them; they hold the size, the focus and the last picture.
#pragma once

#include "documents/ZrApDocManager.h"
#include "imaging/image.h"

#include <functional>
#include <memory>
#include <vector>

class DrawingWindow;
class Face;
struct Pixel;

class DocumentWindows final : public IZrApDocManagerHost
{
public:
    explicit DocumentWindows(Face& face);
    ~DocumentWindows();

    void open(int width, int height); // makes the frame; drawing windows get this size
    void close();
    void* frame() const { return m_frame; }

    void* activeWindow() const; // of the drawing in front; null without one
    ZrApDocument* activeDocument() const;
    int count() const { return static_cast<int>(m_windows.size()); }
    const DrawingWindow& window(int number) const; // from 1, in order of opening
    bool activate(int number);
    void resize(int width, int height);     // the one in front, and others when they come there
    void frameChanged(bool hasMoved) const; // or has another size: modules hear of it
    Imvel::Image picture(); // of the active window, with everything that lies over the drawing

    std::function<void(ZrApDocument*)> onOpened; // called once the document has its window

    Status createDocView(const wchar_t* fullPath) override;
    Status deleteDocView() override;
    Status newDocument(bool flag) override;
    Status openDocument(bool flag) override;
    Status closeAllDocuments(bool quit) override;
    Status newDocumentQuick() override;
    Status finishedOpenFirstDocument() override { return Zorv::eOk; }
    Status setMdiActiveDocument(ZrApDocument* document) override;
    bool onDocInitialized(ZrApDocument* document, bool interactive, bool firstOpen) override;

private:
    DrawingWindow* windowOf(const ZrApDocument* document) const;
    void bringToFront(DrawingWindow* window);
    bool showChanged(); // false: all are saved
    void closeNext();

    Face& m_face;
    void* m_frame = nullptr;
    int m_width = 0, m_height = 0;
    std::vector<std::unique_ptr<DrawingWindow>> m_windows;
    DrawingWindow* m_active = nullptr;
};
