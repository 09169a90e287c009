// What a printer can be asked about its setup, and where it keeps the answers.
#pragma once

#include <string>
#include <vector>

#include "device/answer_cache.h"

struct DeviceQuestion {
    std::u16string name;        // of the value in the cache
    std::u16string identifier;  // "1.3.6.1.2.1.25.2.2.0"
};

/// Everything that the driver knows by itself, in the order in which it is asked. A feature description may
/// bring questions of its own instead.
std::vector<DeviceQuestion> builtInQuestions();

/// Only questions that have a value in the cache are asked, so each leaves a placeholder there. The options
/// of paper handlers wait for their number.
void placeBuiltInQuestions(const AnswerCache& cache);

inline constexpr int kPaperHandlers = 6, kHandlerOptions = 6;
std::u16string handlerOptionCount(int handler);         // from 1
std::u16string handlerOption(int handler, int option);  // its model
/// As far as the cache knows, and never more than the limit.
int storedOptionCount(const AnswerCache& cache, int handler);
