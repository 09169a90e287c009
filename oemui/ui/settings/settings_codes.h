// How the settings block writes down what pages show as lists and buttons.
#pragma once

#include "private_devmode.h"

/// 1, 2, 4, 6, 9 or 16 pages: the place in a list from 0, and the settings' code from 1.
constexpr int pagesPerSheetIndex(int code) {
    return code >= 2 && code <= 6 ? code - 1 : 0;
}
constexpr int pagesPerSheetCode(int index) {
    return index >= 1 && index <= 5 ? index + 1 : 1;
}
/// Of a booklet, which has two pages on each side.
constexpr int kBookletCode = 2;
/// The place in the driver's list, where a booklet comes last.
constexpr int kBookletIndex = 6;
int pagesPerSheetItem(const PrivateDevmode& settings);

inline bool hasBothSides(const PrivateDevmode& settings) {
    return settings.duplex > DMDUP_SIMPLEX;  // 0 where a printer knows nothing of it
}
/// DMDUP_: the edge at which both sides meet, for pages that turn like a book or, flipped up, like a notepad.
short duplexBinding(const PrivateDevmode& settings);
/// The same read back: PrivateDevmode::flipPagesUp, as the chosen edge has it. A booklet turns over its fold.
bool flipsPagesUp(const PrivateDevmode& settings);

/// Whether the printer can store jobs with what is fitted, so that their page is offered.
bool canStoreJobs(const PrivateDevmode& settings);
/// PrivateDevmode::retentionMode
enum class Retention { Off, ProofAndHold, PrivateJob, QuickCopy, StoredJob };
bool isRetentionOffered(const PrivateDevmode& settings, Retention mode);
