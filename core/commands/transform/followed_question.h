// A question while the selected objects follow the answer.
#pragma once

#include <functional>

#include "jigs/TransformDrag.h"
#include "questions/questions.h"
#include "questions/Reading.h"

// Reads the next input, and says where it leads the objects. World.
using FollowReader = std::function<void(Reading& input, ZrGeMatrix3d& matrix)>;

struct FollowWishes {
    DragPurpose purpose = {};
    ObjectChange change = takeWhole;
    TransformDrag::Places places = {};
    bool originalsStay = false;
    bool keepsPicture = false;
    unsigned control = 0; // InputControl, beside that for options and Enter
    bool isNeeded = false;
    std::function<void()> onBegin = {};         // for who watches input
    std::function<void(int status)> onEnd = {}; // a UDStatus or the place of an option
};
Answer askWhileFollowing(const Question& question, SSet& objects, const LocalPoint& from,
                         const FollowReader& read, const FollowWishes& wishes);
