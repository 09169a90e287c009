/*
 * Checks the way between a printer's settings and the DEVMODEW block that programs carry around.
 * settle() gives a complete block, either the defaults or a merge of the one passed in, and
 * jobSettings() reads such a block back as chosen options. Most tests settle a block, change it as
 * a program would, settle it again and look at the outcome. Choices without a public field are
 * kept in the core's own part, which follows the public one at dmSize.
 */
#include "drivercore/devmode.h"

#include <objbase.h>

#include <cstring>

#include "drivercore/job_settings.h"
#include "drivercore/plugin.h"
#include "support.h"

using namespace platform::drivercore;
using drivercore_tests::DriverCore;

namespace {

// Both value() and at() throw when there is nothing to return, so an unknown printer or feature
// fails the test instead of comparing as empty.
std::string chosen(const std::u16string& printer, const DEVMODEW* devmode, const std::string& feature) {
    return jobSettings(printer, devmode).value().options.at(feature);
}

}  // namespace

TEST_F(DriverCore, DefaultsStandInThePublicPart) {
    const DevmodeBlock made = settle();
    EXPECT_EQ(std::u16string_view(made->dmDeviceName), name);
    EXPECT_EQ(made->dmPaperSize, 9);
    EXPECT_EQ(std::u16string_view(made->dmFormName), u"A4");
    // Public paper sizes count tenths of a millimetre, so this is 210 by 297 mm.
    EXPECT_EQ(made->dmPaperWidth, 2100);
    EXPECT_EQ(made->dmPaperLength, 2970);
    EXPECT_EQ(made->dmDefaultSource, 257);
    EXPECT_EQ(made->dmDuplex, DMDUP_SIMPLEX);
    EXPECT_EQ(made->dmPrintQuality, 600);
    EXPECT_EQ(made->dmCopies, 1);
    constexpr DWORD known =
        DM_PAPERSIZE | DM_FORMNAME | DM_DUPLEX | DM_COPIES | DM_SCALE | DM_YRESOLUTION | DM_MEDIATYPE;
    // Other marks may be set as well; these have to be.
    EXPECT_EQ(made->dmFields & known, known);
    EXPECT_EQ(made->dmFields & DM_COLOR, 0u);
    EXPECT_EQ(std::memcmp(reinterpret_cast<const char*>(made.get()) + made->dmSize, "CORE", 4), 0);
}

// A block says the same thing in several fields, and programs often change one and leave the
// others. After dmPaperSize = 8 the form's name and the measures still say A4, yet A3 must win
// because it is what changed. Measures that fit no form give Custom, and the unknown number 77
// leaves A4. A field without its mark in dmFields doesn't count, which turns Duplex back to None.
TEST_F(DriverCore, WhatAProgramChangesWins) {
    const struct {
        void (*change)(DEVMODEW& devmode);
        const char* feature;
        const char* option;
    } cases[] = {
        {[](DEVMODEW& d) { d.dmPaperSize = 8; }, "PaperSize", "A3"},
        {[](DEVMODEW& d) { std::memcpy(d.dmFormName, u"A3", 6); }, "PaperSize", "A3"},
        {[](DEVMODEW& d) { d.dmPaperWidth = 2970, d.dmPaperLength = 4200; }, "PaperSize", "A3"},
        {[](DEVMODEW& d) { d.dmPaperWidth = 1000, d.dmPaperLength = 5000; }, "PaperSize", "Custom"},
        {[](DEVMODEW& d) { d.dmPaperSize = 77; }, "PaperSize", "A4"},
        {[](DEVMODEW& d) { d.dmDuplex = DMDUP_HORIZONTAL; }, "Duplex", "Horizontal"},
        {[](DEVMODEW& d) { d.dmDuplex = DMDUP_HORIZONTAL, d.dmFields &= ~DM_DUPLEX; }, "Duplex", "None"},
        {[](DEVMODEW& d) { d.dmOrientation = DMORIENT_LANDSCAPE; }, "Orientation", "LANDSCAPE"},
        {[](DEVMODEW& d) { d.dmMediaType = 256; }, "MediaType", "Label"},
        {[](DEVMODEW& d) { d.dmPrintQuality = d.dmYResolution = 1200; }, "Resolution", "1200dpi"},
        {[](DEVMODEW& d) { d.dmPrintQuality = 1200; }, "Resolution", "1200dpi"},
        {[](DEVMODEW& d) { d.dmPrintQuality = DMRES_HIGH; }, "Resolution", "1200dpi"},
        {[](DEVMODEW& d) { d.dmPrintQuality = DMRES_DRAFT; }, "Resolution", "600dpi"},
    };
    for (const auto& [change, feature, option] : cases) {
        DevmodeBlock devmode = settle();
        change(*devmode.get());
        const DevmodeBlock made = settle(devmode.get());
        EXPECT_EQ(chosen(name, made.get(), feature), option) << &change - &cases[0].change;
        // Settling a settled block again must not move the paper.
        EXPECT_EQ(settle(made.get())->dmPaperSize, made->dmPaperSize);
    }
    DevmodeBlock bothSides = settle();
    bothSides->dmDuplex = DMDUP_VERTICAL;
    const DevmodeBlock kept = settle(bothSides.get());
    // Without its mark, Duplex falls back to None as long as other marks of a full block remain. A
    // block that marks nothing but the orientation is taken as a change to that alone, and
    // Vertical stays.
    for (const auto& [marks, option] :
         {std::pair{kept->dmFields & ~DWORD{DM_DUPLEX}, "None"},
          {kept->dmFields & ~DWORD{DM_DUPLEX | DM_FORMNAME | DM_PAPERWIDTH | DM_PAPERLENGTH}, "None"},
          {DWORD{DM_ORIENTATION}, "Vertical"}}) {
        bothSides = kept;
        bothSides->dmFields = marks;
        EXPECT_EQ(chosen(name, settle(bothSides.get()).get(), "Duplex"), option) << std::hex << marks;
    }
}

// Staple has no field in the public part, so the choice must survive settling through the core's
// part. After the printer's description is replaced, the block from before still means On, and a
// feature it has never heard of gets its default, B.
TEST_F(DriverCore, ChoicesWithoutAPublicFieldTravelInTheCoresPart) {
    DevmodeBlock devmode = settle();
    Settings settings(
        readDescription(platform::hostPath(u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\test.gpd")));
    const int staple = settings.choices.description().featureIndex("Staple");
    settings.choices.choose(staple, 1);
    ASSERT_TRUE(updateDevmode(settings, *devmode.get()));
    EXPECT_EQ(chosen(name, settle(devmode.get()).get(), "Staple"), "On");

    // The same printer after an update, with more options in another order.
    std::string newer = drivercore_tests::kDescription;
    newer.replace(newer.find("*Option: Off *Option: On"), 24, "*Option: Two *Option: On *Option: Off");
    install(newer + "*Feature: New { *Option: A *Option: B *DefaultOption: B }");
    EXPECT_EQ(chosen(name, devmode.get(), "Staple"), "On");
    EXPECT_EQ(chosen(name, devmode.get(), "New"), "B");
}

TEST_F(DriverCore, DamagedAndForeignDevmodesAreHarmless) {
    const DevmodeBlock good = settle();
    for (std::size_t cut = 0; cut < good.size(); cut += 7) {
        // Only so many bytes exist; the rest of the claimed size was cut off or belongs to another driver.
        std::vector<unsigned char> bytes(std::max(cut, offsetof(DEVMODEW, dmOrientation)));
        std::memcpy(bytes.data(), good.get(), std::min(bytes.size(), good.size()));
        auto& devmode = *reinterpret_cast<DEVMODEW*>(bytes.data());
        devmode.dmSize = static_cast<WORD>(std::min(bytes.size(), sizeof(DEVMODEW)));
        devmode.dmDriverExtra = static_cast<WORD>(bytes.size() - devmode.dmSize);
        EXPECT_EQ(settle(&devmode)->dmPaperSize, 9);
    }
    // Lengths in the core's part that lead out of it.
    for (std::size_t field = 4; field < 24; field += 4) {
        DevmodeBlock devmode = settle();
        std::memset(reinterpret_cast<unsigned char*>(devmode.get()) + devmode->dmSize + field, 0xFF, 4);
        EXPECT_EQ(settle(devmode.get())->dmPaperSize, 9);
    }
}

TEST_F(DriverCore, JobsSeeTheSheetAsItIsFed) {
    DevmodeBlock devmode = settle();
    devmode->dmPaperWidth = 1000;
    devmode->dmPaperLength = 50;  // shorter than the printer can feed
    devmode->dmOrientation = DMORIENT_LANDSCAPE;
    const JobSettings job = jobSettings(name, devmode.get()).value();
    // The job counts thousandths of a millimetre: 1000 tenths become 100000. The length of 5 mm is
    // raised to 90 mm, the shortest the printer feeds. Landscape is reported apart and doesn't
    // swap the two sides.
    EXPECT_EQ(job.paper.cx, 100000);
    EXPECT_EQ(job.paper.cy, 90000);
    EXPECT_TRUE(job.landscape);
    EXPECT_EQ(job.dpiX, 600);
    // Without a block the printer's defaults are used.
    EXPECT_EQ(jobSettings(name, nullptr).value().unprintable.left, 4000);
    EXPECT_FALSE(jobSettings(u"No such printer", nullptr));
}

// SetOptions writes Film into the block itself, and WhyConstrained then reads the reason from
// there. The list of reasons belongs to the caller and is freed with CoTaskMemFree. QueryInterface
// adds a reference of its own, so helper and core are both released.
TEST_F(DriverCore, PluginsLearnWhyAnOptionCannotBeHad) {
    IUnknown* const core = createCoreInterface(printerOf(handle));
    IPrintCoreHelperUni* helper = nullptr;
    ASSERT_EQ(core->QueryInterface(IID_IPrintCoreHelperUni, reinterpret_cast<void**>(&helper)), S_OK);
    DevmodeBlock devmode = settle();
    const PRINT_FEATURE_OPTION film{"MediaType", "Film"};
    const auto bytes = static_cast<DWORD>(devmode.size());
    EXPECT_EQ(helper->SetOptions(devmode.get(), bytes, FALSE, &film, 1, nullptr, nullptr), S_OK);
    const PRINT_FEATURE_OPTION* reasons = nullptr;
    DWORD count = 0;
    ASSERT_EQ(helper->WhyConstrained(devmode.get(), bytes, "Duplex", "Vertical", &reasons, &count), S_OK);
    ASSERT_EQ(count, 1u);
    EXPECT_STREQ(reasons[0].pszFeature, "MediaType");
    EXPECT_STREQ(reasons[0].pszOption, "Film");
    CoTaskMemFree(const_cast<PRINT_FEATURE_OPTION*>(reasons));
    helper->Release();
    core->Release();
}
