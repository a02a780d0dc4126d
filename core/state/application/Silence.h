#pragma once

class ZrDocGlobals;

// The user is told nothing in the current document.
class Silence
{
public:
    explicit Silence(bool isWanted = true);
    ~Silence();
    Silence(const Silence&) = delete;
    Silence& operator=(const Silence&) = delete;

private:
    ZrDocGlobals* m_globals;
};
