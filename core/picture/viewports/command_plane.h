// Each tile may have a coordinate system of its own. A command keeps the places that it was given as local
// ones, so these count in the plane in which it began until it ends. Where the user goes on in another tile
// he works in that one's system: but only while he is asked.
#pragma once

// While a point is asked for. Inside of another one it does nothing.
class AskedInTile
{
public:
    AskedInTile();
    ~AskedInTile();
    AskedInTile(const AskedInTile&) = delete;
    AskedInTile& operator=(const AskedInTile&) = delete;

    // The answer, as the command counts it. Local numbers.
    void end(double* point, bool isGiven); // false: the pointer only moves

private:
    void leave();

    bool isCurrent() const; // false: another one does it, or the drawing has been closed

    const void* const m_state; // null: it lives inside of another one
    bool m_hasElevation = false;
};

void countFromHere();     // the command has worked out places, as if they had been given
void returnToTilePlane(); // for what changes it, or keeps it for the tile
void endCommandPlane();   // the command has ended, or has another system now
