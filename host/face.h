// What shows the program to a person. Calls come in the middle of the core's work: whoever shows something
// copies it and paints later. Empty answers serve terminals, scripts and tests.
#pragma once

#include <string>

class DrawingWindow;
struct PixelRect;

class Face
{
public:
    virtual ~Face() = default;

    virtual void cameToFront(DrawingWindow* /*window*/) {} // null: no drawing is open
    virtual void pictureChanged(const DrawingWindow&, const PixelRect* /*changed*/, int /*count*/) {}
    virtual bool seesPictures() const { return false; }
    virtual bool paintNow(const DrawingWindow&) { return false; } // before it returns; false: nobody sees it
    virtual void coordinatesChanged(const std::wstring&) {}
    virtual void statusChanged(const std::wstring&) {}
    virtual void layoutsChanged() {}
    virtual void busyChanged(bool /*isBusy*/) {}
    virtual void progressChanged(const std::wstring& /*what*/, double /*part*/) {} // 0 to 1
    virtual void progressEnded() {}
    virtual bool showsCommands()
    {
        return false;
    } // by purpose, to choose one; false: they have to be printed
};
