// What nearly every source here includes. Each change there rebuilds them all, with or without this.
#pragma once

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

#include "database/ZrDbObject.h"
#include "geometry/points.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"
