// Keeps window, document and settings of a display; no device draws into the window yet.
#include "display/ZrDisplay.h"

#include <utility>

struct ZrDisplay::State {
    ZrRgDoc* document = nullptr;
    ZrDbDatabase* database = nullptr;
    void* window = nullptr;
    int width = 0;
    int height = 0;
    double scale = 1;
    bool isSuppressed = false;
};

ZrDisplay* ZrDisplay::m_pCurDisplay = nullptr;

ZrDisplay::ZrDisplay(bool) : m(std::make_unique<State>()) {}

ZrDisplay::~ZrDisplay()
{
    Term();
    if (m_pCurDisplay == this)
        m_pCurDisplay = nullptr;
}

int ZrDisplay::Init(int)
{
    return 0;
}

void ZrDisplay::Term() {}

void ZrDisplay::End() {}

void ZrDisplay::UpdateDisplay() {}

void ZrDisplay::ForceUpdateDisplay(bool) {}

void ZrDisplay::Update(bool)
{
    UpdateDisplay();
}

void ZrDisplay::clearCurWindow() {}

void ZrDisplay::clearAllWindows() {}

int ZrDisplay::OnScreenResize(ResizeScreen)
{
    return 1;
}

bool ZrDisplay::suppressUpdateDisplay(bool suppress)
{
    return std::exchange(m->isSuppressed, suppress);
}

void ZrDisplay::EnableThreading(unsigned) {}

void ZrDisplay::SetHighlightColor(int, bool) {}

void ZrDisplay::SetDragEffect(int) {}

void ZrDisplay::HighlightImageFrameOnly(bool) {}

ZrRgDoc* ZrDisplay::regenDocument() const
{
    return m->document;
}

void ZrDisplay::setRegenDocument(ZrRgDoc* document)
{
    m->document = document;
}

ZrDbDatabase* ZrDisplay::database() const
{
    return m->database;
}

void ZrDisplay::setDatabase(ZrDbDatabase* database)
{
    m->database = database;
}

void ZrDisplay::setWindowSize(int width, int height)
{
    constexpr int least = 2;
    m->width = width > 0 ? width : least;
    m->height = height > 0 ? height : least;
}

int ZrDisplay::width() const
{
    return m->width;
}

int ZrDisplay::height() const
{
    return m->height;
}

void ZrDisplay::setNativeWindow(void* window)
{
    m->window = window;
}

void* ZrDisplay::nativeWindow() const
{
    return m->window;
}

double ZrDisplay::scale() const
{
    return m->scale;
}

void ZrDisplay::setScale(double scale)
{
    m->scale = scale;
}
