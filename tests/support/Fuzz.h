#pragma once

#include "engine/io/Bytes.h"

#include <functional>
#include <string>
#include <vector>

/// Feeds a reader with damaged forms of good inputs. It may refuse them with an exception; what it must not do is
/// crash, hang or trip a sanitizer. An input that does is left in the working folder as "fuzz-NAME": put it into
/// tests/corpus/NAME, whose files are tried first in every run.
///
/// In a test a few thousand inputs are tried, always the same. For a real search build the preset "fuzz", in which
/// inputs that reach new code are kept and damaged further, and say for how long:
///
///     cmake --preset fuzz && cmake --build --preset fuzz --target test_engine_assets
///     FUZZ_SECONDS=60 build/fuzz/tests/test_engine_assets --gtest_filter='*Fuzz*'
void Fuzz(const std::string& name, const std::vector<std::string>& seeds,
          const std::function<void(const std::string& input)>& read, double seconds = 0);
