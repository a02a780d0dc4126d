// Listeners hear before and after that a view is seen from another direction: VIEWDIR.
#pragma once

struct pview;

class ViewDirectionNotice
{
public:
    ViewDirectionNotice(const pview& now, const pview& next);
    ~ViewDirectionNotice();
    ViewDirectionNotice(const ViewDirectionNotice&) = delete;
    ViewDirectionNotice& operator=(const ViewDirectionNotice&) = delete;

private:
    const bool m_turns;
};
