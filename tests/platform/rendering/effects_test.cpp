// Sides that the printer mirrors or prints as negatives.
#include <zlib.h>

#include <regex>

#include "drivercore/devmode.h"
#include "drivercore/printer.h"
#include "support.h"

using namespace rendering_tests;
namespace core = platform::drivercore;

namespace {

constexpr char kDescription[] = R"(
*ModelName: "Test"
*PostScript: TRUE
*MaxCopies: 9
*Feature: PaperSize { *Role: PAPER_SIZE
  *Option: A4 { *Id: 9 *Size: 210000 297000 *Unprintable: 5000 5000 30000 5000 } }
*Feature: Resolution { *Role: RESOLUTION *Option: 100dpi { *Dpi: 100 } }
*Switch: ZVMirrorPrint "Mirror the page" {}
)";
using Choice = std::pair<const char*, const char*>;

class Effects : public Rendering {
protected:
    void SetUp() override {
        Rendering::SetUp();
        const std::u16string file = u"C:\\test.gpd";
        std::filesystem::create_directories(platform::hostPath(file).parent_path());
        std::ofstream(platform::hostPath(file)) << kDescription;
        platform::addPrinter({.driver = {.name = u"Test driver", .dataFile = file}});
        description = core::driverAt(file).description;
    }
    /// Two copies of a red page whose first quarter is white.
    platform::spooler::JobResult print(const std::vector<Choice>& choices, LPCWSTR output) const {
        core::Settings settings(description);
        settings.copies = 2;
        for (const auto& [name, option] : choices) {
            const int feature = description->featureIndex(name);
            settings.choices.choose(
                feature, optionIndex(description->features.at(static_cast<std::size_t>(feature)), option));
        }
        const core::DevmodeBlock devmode = core::writeDevmode(settings, kPrinter, 0);
        Program program(devmode.get());
        EXPECT_GT(program.start(output), 0);
        program.page(kRed);
        auto result = program.finish();
        EXPECT_EQ(result.stage, platform::spooler::JobStage::Printed) << platform::toUtf8(result.problem);
        return result;
    }
    std::shared_ptr<const core::Description> description;
};

TEST_F(Effects, ChangeWhatIsPrintedAndLeaveTheEdges) {
    constexpr COLORREF kCyan = RGB(0, 255, 255), kBlack = 0;
    const Choice mirror{"MirrorPrint", "Yes"}, ownMirror{"ZVMirrorPrint", "TRUE"},
        negative{"NegativePrint", "Yes"};
    struct Case {
        std::vector<Choice> choices;
        COLORREF upperLeft, upperRight, below;
    };
    for (const Case& wanted : {Case{{}, kWhite, kRed, kRed},
                               {{mirror}, kRed, kWhite, kRed},
                               {{ownMirror}, kRed, kWhite, kRed},
                               {{mirror, ownMirror}, kRed, kWhite, kRed},
                               {{negative}, kBlack, kCyan, kCyan},
                               {{mirror, negative}, kCyan, kBlack, kCyan}}) {
        std::string names;
        for (const auto& [feature, option] : wanted.choices) names += std::string(feature) + " ";
        SCOPED_TRACE(names);
        const auto result = print(wanted.choices, kOutput);
        const QImage sheet = side(result, 1);
        EXPECT_EQ(colourAt(sheet, 0.05, 0.25), wanted.upperLeft);
        EXPECT_EQ(colourAt(sheet, 0.8, 0.25), wanted.upperRight);
        EXPECT_EQ(colourAt(sheet, 0.05, 0.75), wanted.below);
        for (const double edge : {0.01, 0.88}) EXPECT_EQ(colourAt(sheet, edge, 0.75), kWhite);
        EXPECT_EQ(side(result, 2), sheet);
    }
}

/// How far from the left the corners of the shapes on a document's first page lie, in device pixels.
std::vector<int> cornersOn(const std::filesystem::path& document) {
    std::ifstream file(document, std::ios::binary);
    const std::string pdf{std::istreambuf_iterator<char>(file), {}};
    const std::size_t start = pdf.find("stream\n", pdf.find("/FlateDecode")) + 7;
    std::string page(1 << 16, ' ');
    uLongf size = page.size();
    uncompress(reinterpret_cast<Bytef*>(page.data()), &size,
               reinterpret_cast<const Bytef*>(pdf.data() + start), pdf.size() - start);
    const std::regex corner(R"((\d+) \d+ [ml]\n)");
    std::vector<int> corners;
    for (std::sregex_iterator at(page.begin(), page.end(), corner), end; at != end; ++at)
        corners.push_back(std::stoi((*at)[1]));
    return corners;
}

TEST_F(Effects, MirrorADocumentsPagesWithoutMakingPicturesOfThem) {
    constexpr int kLeft = 20, kRight = 827 - 118;
    std::vector<int> corners = cornersOn(print({}, u"C:\\out\\usual.pdf").output);
    EXPECT_GE(corners.size(), 8u);
    for (int& corner : corners) corner = kLeft + kRight - corner;
    EXPECT_EQ(cornersOn(print({{"MirrorPrint", "Yes"}}, u"C:\\out\\mirrored.pdf").output), corners);
}

}  // namespace
