/*
 * Works out what a DEVMODE means for a named printer, as plain figures and keywords for rendering.
 * jobSettings starts from the printer's settings, lays the stored DEVMODE and then the caller's
 * over them, so that the later one wins, and has describe read the result. A std::runtime_error on
 * the way, such as for a printer that can't be opened, gives no settings at all.
 */
#include "drivercore/job_settings.h"

#include <compstui.h>

#include <stdexcept>

#include "drivercore/opened_printer.h"
#include "drivercore/printer.h"
#include "drivercore/tray_table.h"

namespace platform::drivercore {
namespace {

/// The number of the option that the feature with a role has now, or another number without such a feature.
DWORD idFor(const Settings& settings, std::uint8_t role, DWORD otherwise) {
    const int feature = settings.choices.description().featureWithRole(role);
    return feature < 0 ? otherwise : settings.choices.chosenOption(feature).id;
}

/// The paper's own strips, or those of another option: of other margins. What is printed to its edges has
/// none.
RECT unprintable(const Choices& choices, int paper) {
    const auto isAny = [](const RECT& strips) {
        return strips.left || strips.top || strips.right || strips.bottom;
    };
    RECT strips = choices.chosenOption(paper).unprintable;
    // A paper without strips ends this at once. Otherwise the last feature with strips wins: a
    // paper with 4000 on each side and a later option with 3000 give 3000.
    for (int i = 0; isAny(strips) && i < static_cast<int>(choices.description().features.size()); ++i)
        if (const RECT& other = choices.chosenOption(i).unprintable; i != paper && isAny(other))
            strips = other;
    return strips;
}

JobSettings describe(const Settings& settings) {
    const Description& description = settings.choices.description();
    JobSettings job;
    job.paper = paperSize(settings);
    job.landscape =
        idFor(settings, DMPUB_ORIENTATION, DMORIENT_PORTRAIT) == static_cast<DWORD>(DMORIENT_LANDSCAPE);
    job.colour = idFor(settings, DMPUB_COLOR, DMCOLOR_COLOR) == static_cast<DWORD>(DMCOLOR_COLOR);
    job.scalePercent = settings.scalePercent;
    if (const int paper = description.featureWithRole(DMPUB_FORMNAME); paper >= 0)
        job.unprintable = unprintable(settings.choices, paper);
    if (const int resolution = description.featureWithRole(DMPUB_PRINTQUALITY); resolution >= 0) {
        const SIZE dots = settings.choices.chosenOption(resolution).dotsPerInch;
        // Without a positive number the default of JobSettings stays, separately for each
        // direction.
        if (dots.cx > 0) job.dpiX = dots.cx;
        if (dots.cy > 0) job.dpiY = dots.cy;
    }
    for (int i = 0; i < static_cast<int>(description.features.size()); ++i)
        job.options.emplace(description.features[static_cast<std::size_t>(i)].keyword,
                            settings.choices.chosenOption(i).told());
    // emplace keeps an entry that is there already, so a feature's chosen option goes before a
    // fixed attribute of the same keyword.
    for (const Attribute& attribute : description.attributes)
        job.options.emplace(attribute.keyword, attribute.value);
    return job;
}

}  // namespace

std::optional<JobSettings> jobSettings(std::u16string_view name, const DEVMODEW* devmode) {
    try {
        const OpenedPrinter opened{std::u16string(name)};
        const Printer printer = printerOf(opened.get());
        Settings settings = printerSettings(printer);
        if (const DevmodeBlock stored = storedDevmode(printer); stored.size() > 0)
            readDevmode(*stored.get(), settings);
        if (devmode) readDevmode(*devmode, settings);
        // Comes last, because either DEVMODE may have chosen a tray that the printer doesn't have.
        excludeMissingTrays(settings);
        return describe(settings);
    } catch (const std::runtime_error&) {
        return std::nullopt;
    }
}

}  // namespace platform::drivercore
