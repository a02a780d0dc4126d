// One drawing's window: hands messages to its view and keeps the last picture.
#pragma once

#include "documents/ZrApDocument.h"
#include "graphics/window.h"
#include "imaging/image.h"
#include "window/ZrApViewImp.h"

#include <vector>

class Face;

class DrawingWindow final : public IZrApDocumentHost, public IZrApViewHost, public VrelFrameSink
{
public:
    DrawingWindow(void* frame, int width, int height, ZrApDocument* document, Face& face);
    ~DrawingWindow() override;
    DrawingWindow(const DrawingWindow&) = delete;
    DrawingWindow& operator=(const DrawingWindow&) = delete;

    int start(); // connects document and view; a status
    void* handle() const { return m_handle; }
    ZrApDocument* document() const { return m_document; }
    const ZrString& title() const { return m_title; }
    Imvel::Image picture() const;

    // The last picture as it was presented: the topmost row first, blue in the lowest byte.
    const std::uint32_t* pixels() const { return m_frame.data(); }
    int width() const { return m_frameWidth; }
    int height() const { return m_frameHeight; }

    void updateTitle(ZrString& title) override { m_title = title; }
    void onNewDrawing() override {}
    void onOpenDrawing(const wchar_t*) override {}
    void onSaveDrawing(const wchar_t*) override {}
    void onCloseDrawing() override;

    bool isViewActive() const override;
    bool isPtInView(const ZrPoint<int>& point) const override;
    bool showDocumentControls() const override { return true; }
    bool isEnterImeCompositionMode() const override { return false; }
    void cancelImeMessage() override {}
    void resendCancelledImeMessage() override {}
    void suppressResendEatenImeChar() override {}
    void viewShown() override;
    void refreshView() override;

    void present(const std::uint32_t* pixels, int width, int height, int stride, const PixelRect* changed,
                 int count) override;
    bool showNow() override;
    bool isSeen() const override;

private:
    long long takeMessage(const tagMSG& message);

    void* m_handle = nullptr;
    ZrApDocument* m_document;
    Face& m_face;
    ZrString m_title;
    std::vector<std::uint32_t> m_frame; // as the display presented it
    int m_frameWidth = 0, m_frameHeight = 0;
};
