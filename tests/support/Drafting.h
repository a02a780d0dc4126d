// A new empty drawing for each test, and a user who types and points at it. The core starts once in
// each test program; between two inputs the test may look at the drawing, or change it under a lock.
#pragma once

#include "documents/ZrApDocManager.h"
#include "host/driver.h"
#include "imaging/image.h"
#include "runtime/resbuf.h"

#include <functional>
#include <gtest/gtest.h>
#include <string>
#include <string_view>
#include <vector>

class HostApplication;

class Drafting : public testing::Test
{
public:
    // Typed as at the keyboard, a space or \n ends an input. Returns when the core waits again.
    void type(std::string_view text);
    void key(int virtualKey, int modifiers = 0);
    void cancel(); // Escape until no command runs
    void move(Pixel p);
    void click(Pixel p, MouseButton button = MouseButton::Left);
    void doubleClick(Pixel p);
    void drag(Pixel from, Pixel to, MouseButton button = MouseButton::Left);
    void press(Pixel p, MouseButton button = MouseButton::Left);
    void lift(Pixel p, MouseButton button = MouseButton::Left);
    void wheel(Pixel p, int notches);
    void wait(int milliseconds);

    // The answer for the next question that a window asks: "DWGRecovery.DamagedFile", "message" for boxes.
    void expect(const wchar_t* id, int button, bool ticksBox = false);

    std::string said();                  // lines printed since the last call, each ended by \n
    std::string prompt() const;          // the current line, with what is typed
    bool hasSaid(std::string_view text); // in those lines; they are taken

    ZrApDocument* document() const; // the one in front
    ZrDbDatabase* database() const;
    int documentCount() const;
    void newDrawing();
    void activate(int number); // from 1, in order of opening
    void close();              // the drawing in front, as it is
    void addSheetViewport(); // from 1,1 to 5,4 on the sheet; shows 30 units of the model's height around 0,0

    template <class Value> Value variable(const wchar_t* name) const;
    void set(const wchar_t* name, double value);

    // Runs the function as a command, on the core's side: the only place for calls that wait for input.
    // Type its answers afterwards.
    void inCommand(std::function<void()> function);
    // Runs it where a host's menu would: no command, no document locked.
    void inApplication(std::function<void()> function);

    Imvel::Image picture();                        // of the window, with all that lies over the drawing
    std::uint32_t shownPixel(int column, int row); // from below, as 0x00BBGGRR; faster than a picture
    int pictureHeight();
    Imvel::Image painted(); // what a user sees a moment later, whether or not something else has changed

protected:
    void SetUp() override;
    void TearDown() override;
    HostApplication& host() const;
};

template <> int Drafting::variable<int>(const wchar_t* name) const;
template <> double Drafting::variable<double>(const wchar_t* name) const;
template <> std::string Drafting::variable<std::string>(const wchar_t* name) const;
