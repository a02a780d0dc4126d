// What a vector on the screen says about the object that it belongs to. Logical coordinates.
#pragma once

#include "graphics/iterator.h"
#include "snapping/screen_crossings.h"

enum class Verdict { GoOn, Take, Leave };

class Shape
{
public:
    virtual ~Shape() = default;
    virtual void begin() {} // the next object
    virtual Verdict test(const svector& vector) = 0;
    virtual bool takesWhatRemains() const { return false; } // no vector has decided
    virtual bool takesInside() const { return false; } // whatever is seen and lies in the box, as a whole
    virtual bool isBox() const { return false; }       // nothing but its box
    virtual bool takesWhole() const { return false; }  // only what lies inside with all that it has
    virtual bool takesAreas() const { return true; }   // by their edges, too
    virtual ScreenPoint place() const { return {box.xmin, box.ymin}; } // that it covers, or passes

    // The same for something that fills an outline.
    bool takesArea(const std::vector<svector>& outline);
    bool liesIn(const std::vector<svector>& outline) const; // and selects it thereby

    apbox box; // objects outside are never asked about

private:
    virtual bool isInsideEnough() const { return false; } // to lie in something selects it
};

class CrossingBox : public Shape
{
public:
    Verdict test(const svector& vector) override
    {
        return crosses(box, vector) ? Verdict::Take : Verdict::GoOn;
    }
    bool isBox() const override { return true; }

private:
    bool isInsideEnough() const override { return true; }
};

class CrossingLines : public CrossingBox
{
public:
    bool takesAreas() const override { return false; }

private:
    bool isInsideEnough() const override { return false; }
};

// Only what the view shows counts, if there is one: the rest of an object may lie anywhere.
class WindowBox : public Shape
{
public:
    explicit WindowBox(const apbox* view) : m_view(view) {}
    Verdict test(const svector& vector) override;
    bool takesWhatRemains() const override { return m_sawSome; }
    bool takesInside() const override { return true; }
    bool isBox() const override { return true; }
    bool takesWhole() const override { return true; }
    void begin() override { m_sawSome = false; }

private:
    const apbox* m_view;
    bool m_sawSome = false;
};

class Polygon : public Shape
{
public:
    Polygon(std::vector<svector> edges, const apbox* view, bool takesCrossed);
    Verdict test(const svector& vector) override;
    bool takesWhatRemains() const override { return !m_takesCrossed && m_sawSome; }
    bool takesWhole() const override { return !m_takesCrossed; }
    ScreenPoint place() const override { return m_place; }
    void begin() override { m_sawSome = false; }

private:
    std::vector<svector> m_edges;
    ScreenPoint m_place;
    const apbox* m_view;
    bool m_takesCrossed;
    bool m_sawSome = false;
};

// Remembers where the object was met first along the fence.
class Fence : public Shape
{
public:
    explicit Fence(const std::vector<svector>& segments);
    Verdict test(const svector& vector) override;
    bool takesWhatRemains() const override { return !m_crossings.empty(); }
    ScreenPoint place() const override { return m_place; }
    void begin() override { m_crossings.clear(); }

    struct Crossing {
        double along;
        ScreenPoint place;
    };
    const std::vector<Crossing>& crossings() const { return m_crossings; }
    void add(const Crossing& crossing) { m_crossings.push_back(crossing); }

private:
    struct Stretch { // some segments that follow each other, so that most needn't be looked at one by one
        std::vector<svector> segments;
        apbox box;
        double before = 0; // along the fence
    };
    std::vector<Stretch> m_stretches;
    ScreenPoint m_place;
    std::vector<Crossing> m_crossings;
};
