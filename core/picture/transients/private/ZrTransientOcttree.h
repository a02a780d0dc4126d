// Where the transients of one viewport lie, so that a question about a few pixels passes over the thousands
// of grips elsewhere. Halves the view again and again, left from right, then below from above; what lies on
// both sides stays with the part that was halved.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "graphics/iterator.h"

class ZrGiDrawable;

class ZrTransientOcttree
{
public:
    explicit ZrTransientOcttree(const LogicalWindow& view); // others may lie beyond it
    ~ZrTransientOcttree();
    ZrTransientOcttree(const ZrTransientOcttree&) = delete;
    ZrTransientOcttree& operator=(const ZrTransientOcttree&) = delete;

    void addTransient(ZrGiDrawable* drawable, const LogicalWindow& bounds); // stays as it is once it is there
    bool eraseTransient(const ZrGiDrawable* drawable);                      // false: it isn't there
    std::vector<ZrGiDrawable*> getTransientsByBound(const LogicalWindow& window) const;

private:
    struct Part;
    std::unique_ptr<Part> m_root;
    std::unordered_map<const ZrGiDrawable*, Part*> m_places;

    static void collect(const Part& part, const LogicalWindow& window, std::vector<ZrGiDrawable*>& found);
};
