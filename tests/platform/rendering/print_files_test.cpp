#include "spooler/print_files.h"

#include <fstream>

#include "support.h"

using namespace rendering_tests;
using platform::spooler::FilesToPrint;
using platform::spooler::JobStage;
using platform::spooler::printFiles;
namespace fs = std::filesystem;

namespace {

class PrintFiles : public Rendering {
protected:
    void SetUp() override {
        Rendering::SetUp();
        folder = platform::machineFolder() / "documents";
        fs::create_directories(folder);
    }
    fs::path write(const char* name, const std::string& text) const {
        std::ofstream(folder / name, std::ios::binary) << text;
        return folder / name;
    }
    /// A metafile of the size of A4 paper, with a red square in its corner.
    fs::path drawing() const {
        const RECT frame = {0, 0, 21000, 29700};
        const HDC dc = CreateEnhMetaFileW(nullptr, nullptr, &frame, nullptr);
        fill(dc, 0, 0, 200, 200, kRed);
        const HENHMETAFILE picture = CloseEnhMetaFile(dc);
        std::string bytes(GetEnhMetaFileBits(picture, 0, nullptr), '\0');
        GetEnhMetaFileBits(picture, static_cast<UINT>(bytes.size()), reinterpret_cast<BYTE*>(bytes.data()));
        DeleteEnhMetaFile(picture);
        return write("drawing.emf", bytes);
    }
    fs::path folder;
};

TEST_F(PrintFiles, PrintsDrawingsAndTextThroughTheDriversSettings) {
    std::string text;
    for (int line = 1; line <= 100; ++line) text += "Line " + std::to_string(line) + "\r\n";
    DWORD pages = 0;
    const auto result =
        printFiles({.printer = kPrinter,
                    .files = {drawing(), write("text.txt", text), write("one.txt", "one\f\ftwo\f")},
                    .output = folder / "all.png",
                    .progress = [&](const auto& progress) {
                        pages = std::max(pages, progress.state.pages);
                        return true;
                    }});
    ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
    EXPECT_EQ(result.output, folder / "all.png");
    EXPECT_TRUE(fs::exists(folder / "all-5.png"));  // a drawing, two pages of text, two short ones
    EXPECT_FALSE(fs::exists(folder / "all-6.png"));
    EXPECT_GE(pages, 4u);
    EXPECT_EQ(colourAt(side(result, 1), 0.1, 0.1), kRed);
    EXPECT_EQ(colourAt(side(result, 1), 0.9, 0.1), kWhite);
}

TEST_F(PrintFiles, SendsBytesAsTheyAre) {
    const std::string bytes("\x1B%-12345X\0 any bytes\r\n", 22);
    const auto result = printFiles({.printer = kPrinter,
                                    .files = {write("job.prn", bytes)},
                                    .datatype = u"RAW",
                                    .output = folder / "out.prn"});
    ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
    std::ifstream file(folder / "out.prn", std::ios::binary);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}), bytes);
}

TEST_F(PrintFiles, SaysWhatIsWrongAndLeavesNothingBehind) {
    const fs::path text = write("text.txt", "text"), output = folder / "out.pdf";
    const auto cancel = [](const auto&) { return false; };
    const std::pair<FilesToPrint, JobStage> cases[] = {
        {{.printer = kPrinter, .files = {}, .output = output}, JobStage::Failed},
        {{.printer = kPrinter, .files = {text, folder / "missing.emf"}, .output = output}, JobStage::Failed},
        {{.printer = u"Nobody's", .files = {text}, .output = output}, JobStage::Failed},
        {{.printer = kPrinter, .files = {text}, .datatype = u"UNHEARD", .output = output}, JobStage::Failed},
        {{.printer = kPrinter, .files = {text}, .output = output, .progress = cancel}, JobStage::Cancelled}};
    for (const auto& [wanted, stage] : cases) {
        const auto result = printFiles(wanted);
        EXPECT_EQ(result.stage, stage);
        EXPECT_TRUE(stage == JobStage::Cancelled || !result.problem.empty());
        EXPECT_FALSE(fs::exists(output));
        EXPECT_TRUE(platform::spooler::jobsOf(kPrinter).empty());
    }
}

}  // namespace
