// Pictures over the drawing that move or fade by themselves.
#pragma once

class ZrGiDrawable;

class IZrGiAnimation
{
public:
    virtual ZrGiDrawable* drawable() = 0;
    // Milliseconds of a clock that began some time ago. False: it has ended.
    virtual bool update(unsigned time) = 0;
    virtual void destroy() = 0; // nobody asks it any more

protected:
    ~IZrGiAnimation() = default;
};

class ZrGiAnimationManager
{
public:
    // Over the current viewport, until the view changes or its drawing is closed. False: there is none, or it
    // runs already.
    static bool start(IZrGiAnimation* animation, unsigned interval); // milliseconds, above 0
    static bool stop(IZrGiAnimation* animation);                     // false: it doesn't run
    static bool stopAll();                                           // true
};
