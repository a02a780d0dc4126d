#include "viewports/ZrViewport.h"

#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "variables/system_variables.h"

struct ZrViewport::State {
    ViewportSettings settings;
    int index = -1;
    short number = 1;
    ZrDisplay* display = nullptr;
    int bounds[4] = {};
    ZrDbObjectId record;
    ZrViewport* next = nullptr;
};

ZrViewport::ZrViewport() : m(std::make_unique<State>()) {}

ZrViewport::ZrViewport(const ZrViewport& other) : ZrViewport()
{
    *this = other;
}

ZrViewport& ZrViewport::operator=(const ZrViewport& other)
{
    m->settings = other.m->settings;
    std::copy(std::begin(other.m->bounds), std::end(other.m->bounds), m->bounds);
    return *this;
}

ZrViewport::~ZrViewport() = default;

ViewportSettings& ZrViewport::settings()
{
    return m->settings;
}

const ViewportSettings& ZrViewport::settings() const
{
    return m->settings;
}

void ZrViewport::InitializeViewport(bool)
{
    m->settings = {};
    m->number = 1;
}

int ZrViewport::index() const
{
    return m->index;
}

short ZrViewport::windowNumber() const
{
    return m->number;
}

void ZrViewport::setIndex(int index)
{
    m->index = index;
}

void ZrViewport::setWindowNumber(short number)
{
    m->number = number;
}

ZrDisplay* ZrViewport::display() const
{
    return m->display;
}

void ZrViewport::setDisplay(ZrDisplay* display)
{
    m->display = display;
}

ZrViewport::Context ZrViewport::context() const
{
    return isPaperspace() ? PaperSpace : ModelSpace;
}

bool ZrViewport::isPaperspace() const
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    return activeHeader() && getSysVarInt(L"TILEMODE", 1) == 0 && globals &&
           globals->GetViewportWindowDataPtr() == this;
}

bool ZrViewport::isPlanView() const
{
    const pview& view = m->settings.view;
    return !(view.mode & ViewMode::Perspective) && view.direction.x == 0 && view.direction.y == 0 &&
           view.direction.z > 0;
}

ZrGsView* ZrViewport::gsView() const
{
    return nullptr;
}

void ZrViewport::SetWindowBounds(int left, int top, int right, int bottom)
{
    const int bounds[] = {left, top, right, bottom};
    std::copy(std::begin(bounds), std::end(bounds), m->bounds);
}

void ZrViewport::windowBounds(int& left, int& top, int& right, int& bottom) const
{
    left = m->bounds[0];
    top = m->bounds[1];
    right = m->bounds[2];
    bottom = m->bounds[3];
}

ZrDbObjectId ZrViewport::vpRecId() const
{
    return m->record;
}

ZrDbObjectId ZrViewport::setVpRecId(ZrDbObjectId id)
{
    return std::exchange(m->record, id);
}

ZrViewport* ZrViewport::next() const
{
    return m->next;
}

void ZrViewport::setNext(ZrViewport* next)
{
    m->next = next;
}
