// Parsing gtest.h costs a second a source.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>
