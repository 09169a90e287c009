/*
 * Prints files from disk through printFiles and checks both the result it returns and what lies in
 * the folder afterwards. A test writes its input with the fixture's helpers, names a printer and
 * an output, then reads the stage, the problem or the lacks, and where looks matter, the sides as
 * pictures. An output ending in .png becomes one picture per page, with numbers from the second
 * on: a.png, a-2.png. What recurs is that a job that fails or is cancelled leaves no partial
 * output and keeps files that were there. Reading lines of text is also tested directly, through
 * TextFile.
 */
#include "spooler/print_files.h"

#include <sys/resource.h>
#include <sys/stat.h>
#include <csignal>
#include <fstream>

#include "spooler/printable_files.h"
#include "support.h"

using namespace rendering_tests;
using platform::spooler::FilesToPrint;
using platform::spooler::JobResult;
using platform::spooler::JobStage;
using platform::spooler::printFiles;
namespace fs = std::filesystem;

namespace {

// Gives a test its documents folder and helpers that fill it. The helpers return the path they
// wrote, so they can stand directly in a list of files to print.
class PrintFiles : public Rendering {
protected:
    void SetUp() override {
        Rendering::SetUp();
        folder = platform::machineFolder() / "documents";
        fs::create_directories(folder);
    }
    fs::path write(const char* name, const std::string& text) const {
        // Replaces a file of the same name. The stream is a temporary, closed at the end of the
        // statement, so the content is complete before the path is returned.
        std::ofstream(folder / name, std::ios::binary) << text;
        return folder / name;
    }
    static std::string contentOf(const fs::path& path) {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    /// A metafile of so many times the size of A4 paper, with a red square in its corner.
    fs::path drawing(int times = 1) const {
        // Metafile frames are measured in hundredths of a millimetre: 21000 by 29700 is 210 by 297
        // mm.
        const RECT frame = {0, 0, 21000 * times, 29700 * times};
        const HDC dc = CreateEnhMetaFileW(nullptr, nullptr, &frame, nullptr);
        fill(dc, 0, 0, 200, 200, kRed);
        const HENHMETAFILE picture = CloseEnhMetaFile(dc);
        // Without a buffer the call returns the size needed; the second call then fills the
        // string.
        std::string bytes(GetEnhMetaFileBits(picture, 0, nullptr), '\0');
        GetEnhMetaFileBits(picture, static_cast<UINT>(bytes.size()), reinterpret_cast<BYTE*>(bytes.data()));
        DeleteEnhMetaFile(picture);
        // The name is fixed, so a second drawing replaces the first.
        return write("drawing.emf", bytes);
    }
    fs::path folder;
};

TEST_F(PrintFiles, PrintsDrawingsAndTextThroughTheDriversSettings) {
    std::string text;
    // A hundred lines are too many for one page and make two.
    for (int line = 1; line <= 100; ++line) text += "Line " + std::to_string(line) + "\r\n";
    DWORD pages = 0;
    const auto result =
        printFiles({.printer = kPrinter,
                    .files = {drawing(), write("text.txt", text), write("one.txt", "one\f\ftwo\f")},
                    .output = folder / "all.png",
                    .progress = [&](const auto& progress) {
                        // The highest count seen is kept. The callback has to return true, as
                        // false cancels the job.
                        pages = std::max(pages, progress.state.pages);
                        return true;
                    }});
    ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
    EXPECT_EQ(result.output, folder / "all.png");
    EXPECT_TRUE(fs::exists(folder / "all-5.png"));  // a drawing, two pages of text, two short ones
    EXPECT_FALSE(fs::exists(folder / "all-6.png"));
    // One less than the total is accepted, because the callback need not see the final count.
    EXPECT_GE(pages, 4u);
    EXPECT_EQ(colourAt(side(result, 1), 0.1, 0.1), kRed);
    EXPECT_EQ(colourAt(side(result, 1), 0.9, 0.1), kWhite);
}

TEST_F(PrintFiles, ShrinksDrawingsThatAreLargerThanThePaper) {
    const auto result =
        printFiles({.printer = kPrinter, .files = {drawing(2)}, .output = folder / "large.png"});
    ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
    // Twice the paper's size is shrunk by half, so the square takes half its usual share of the
    // side: still red at 0.05, already white at 0.2.
    EXPECT_EQ(colourAt(side(result, 1), 0.05, 0.05), kRed);
    EXPECT_EQ(colourAt(side(result, 1), 0.2, 0.2), kWhite);
}

TEST_F(PrintFiles, SaysWhatAMetafilesPageLacks) {
    const std::string sound = contentOf(drawing());
    // The search starts behind the header's 108 bytes, where the same four bytes could occur by
    // chance.
    const std::size_t square = sound.find(std::string("\x4C\0\0\0", 4), 108);  // its only figure
    // A record starts with its type and its size, four bytes each, so offset 0 changes what the
    // record is and offset 4 how long it claims to be. Replacing as many bytes as are put in keeps
    // the other offsets valid, and working on a copy gives a case just its own change.
    const auto changed = [&](std::size_t offset, const std::string& bytes) {
        std::string file = sound;
        return file.replace(square + offset, bytes.size(), bytes);
    };
    // Pairs of a file and a part of the expected complaint, empty where none is expected. A size
    // of 3 is impossible, since type and size alone take 8 bytes.
    const std::pair<std::string, const char*> kFiles[] = {
        {sound, ""},
        {changed(0, std::string("\x46\0\0\0", 4)), "shows nothing"},
        {changed(0, std::string("\x46\0\0\0", 4)).replace(square + 12, 4, "EMF+"), "newer way"},
        {changed(4, std::string("\3\0\0\0", 4)), "is damaged: its page is empty"},
    };
    for (const auto& [bytes, lack] : kFiles) {
        const fs::path file = write("a.emf", bytes);
        const auto result = printFiles({.printer = kPrinter, .files = {file}, .output = folder / "a.pdf"});
        // Even these pages count as printed; what is wrong with them is reported in the lacks, not
        // by the stage.
        ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
        ASSERT_EQ(result.lacks.size(), *lack ? 1u : 0u) << lack;
        if (*lack) EXPECT_THAT(platform::toUtf8(result.lacks[0]), testing::HasSubstr(lack));
    }
}

TEST_F(PrintFiles, SendsBytesAsTheyAre) {
    // The length is given because the bytes contain a zero: without it the string would end after
    // 9 of its 22 characters.
    const std::string bytes("\x1B%-12345X\0 any bytes\r\n", 22);
    const auto result = printFiles({.printer = kPrinter,
                                    .files = {write("job.prn", bytes)},
                                    .datatype = u"RAW",
                                    .output = folder / "out.prn"});
    ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
    std::ifstream file(folder / "out.prn", std::ios::binary);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}), bytes);
}

TEST_F(PrintFiles, PrintsNothingOverWhatIsThere) {
    const fs::path text = write("text.txt", "text"), locked = write("locked.pdf", "precious");
    fs::create_symlink(text, folder / "link.pdf");
    fs::create_directory(folder / "folder.pdf");
    // Opening a pipe for writing waits for a reader, and there is none here, so this target has to
    // be refused before it is opened or the test would hang.
    ASSERT_EQ(mkfifo((folder / "pipe.pdf").c_str(), 0600), 0);
    fs::permissions(locked, fs::perms::owner_read);
    for (const fs::path& target : {text, locked, folder / "link.pdf", folder / "folder.pdf",
                                   folder / "pipe.pdf", folder / "no" / "a.pdf"}) {
        SCOPED_TRACE(target);
        // Looks at the link itself instead of what it points to. For the target in a folder that
        // doesn't exist, the type is "not found" before and after.
        const auto before = fs::symlink_status(target).type();
        const auto result = printFiles({.printer = kPrinter, .files = {text}, .output = target});
        EXPECT_EQ(result.stage, JobStage::Failed);
        EXPECT_THAT(platform::toUtf8(result.problem), testing::HasSubstr(target.parent_path().string()));
        EXPECT_EQ(fs::symlink_status(target).type(), before);
    }
    // Four bytes for "text" and eight for "precious". The first also shows that nothing was
    // written through the link.
    EXPECT_EQ(fs::file_size(text), 4u);
    EXPECT_EQ(fs::file_size(locked), 8u);
}

TEST_F(PrintFiles, AShorterJobLeavesNoPicturesOfALongerOne) {
    // Has the name a fourth page would get, but no job here has four pages or made this file.
    const fs::path stranger = write("all-4.png", "a picture of somebody's");
    const auto print = [&](const char* text) {
        const auto result = printFiles(
            {.printer = kPrinter, .files = {write("text.txt", text)}, .output = folder / "all.png"});
        EXPECT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
    };
    print("one\ftwo\fthree");
    EXPECT_TRUE(fs::exists(folder / "all-3.png"));
    // One page now, so the second and third pictures of the job before must go.
    print("one");
    EXPECT_FALSE(fs::exists(folder / "all-2.png"));
    EXPECT_FALSE(fs::exists(folder / "all-3.png"));
    EXPECT_TRUE(fs::exists(stranger));
}

/// As on a disk that has room for so much.
class Room {
public:
    // Limits the size of files for the whole process, so its scope should hold just the printing.
    // The signal stays ignored afterwards; the destructor restores the limit alone.
    explicit Room(rlim_t bytes) {
        // By default this signal ends the process; ignored, the write fails with EFBIG, which the
        // test looks for.
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before_);
        // The hard limit is left as it was, because an ordinary process could not raise it again
        // in the destructor.
        const rlimit small{bytes, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~Room() { setrlimit(RLIMIT_FSIZE, &before_); }

private:
    rlimit before_{};
};

TEST_F(PrintFiles, SaysThatTheDiskTakesNoMore) {
    const fs::path text = write("text.txt", "one\ftwo");
    for (const char* const name : {"out.pdf", "out.png"}) {
        // The reason belongs in the result; libraries that write the files must not print
        // complaints of their own.
        testing::internal::CaptureStderr();
        JobResult result;
        {
            const Room room(5000);
            result = printFiles({.printer = kPrinter, .files = {text}, .output = folder / name});
        }
        EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
        EXPECT_EQ(result.stage, JobStage::Failed);
        EXPECT_THAT(platform::toUtf8(result.problem), testing::HasSubstr(std::strerror(EFBIG))) << name;
        EXPECT_FALSE(fs::exists(folder / name));
    }
}

/// The names in the folder, in their order.
static std::vector<std::string> namesIn(const fs::path& folder) {
    std::vector<std::string> names;
    for (const auto& entry : fs::directory_iterator(folder)) names.push_back(entry.path().filename());
    // A directory is listed in no particular order, and ElementsAre compares by position.
    std::ranges::sort(names);
    return names;
}

TEST_F(PrintFiles, ReplacesPicturesThatWerePrintedAndNoOthers) {
    const fs::path text = write("text.txt", "one\ftwo"), output = folder / "a.png",
                   second = folder / "a-2.png";
    const auto print = [&] { return printFiles({.printer = kPrinter, .files = {text}, .output = output}); };
    write("a.png", "");  // made by whoever wanted a name of his own
    ASSERT_EQ(print().stage, JobStage::Printed);
    const std::string first = contentOf(output);
    write("text.txt", "other\fpages");
    ASSERT_EQ(print().stage, JobStage::Printed);
    EXPECT_NE(contentOf(output), first);
    // The foreign file takes the place of the second page, then of the first, while the other
    // keeps its printed picture.
    for (const auto& [photo, other] : {std::pair(second, output), std::pair(output, second)}) {
        const std::string kept = contentOf(other);
        write(photo.filename().c_str(), "a photo");
        const auto result = print();
        EXPECT_EQ(result.stage, JobStage::Failed);
        EXPECT_THAT(platform::toUtf8(result.problem), testing::HasSubstr(photo.string()));
        EXPECT_EQ(contentOf(photo), "a photo");
        EXPECT_EQ(contentOf(other), kept);  // all are written, or none
        // The exact list also shows that no temporary files were left.
        EXPECT_THAT(namesIn(folder), testing::ElementsAre("a-2.png", "a.png", "text.txt"));
        fs::remove(photo);
        // Prints both pictures again, which the next round needs to start from.
        ASSERT_EQ(print().stage, JobStage::Printed);
    }
}

TEST_F(PrintFiles, TellsTextsFromOtherFiles) {
    using platform::spooler::TextFile;
    // Much the same word in several encodings, with and without a byte order mark. Literals are
    // split before the "e" because a hex escape takes in every hex digit that follows, and those
    // with zeros inside state their length.
    const std::pair<std::string, std::u16string> texts[] = {
        {"Gr\xC3\xBC\xC3\x9F"
         "e\r\n",
         u"Grüße"},
        {"\xEF\xBB\xBFGr\xC3\xBC\xC3\x9F"
         "e\n",
         u"Grüße"},
        {"Gr\xFC\xDF"
         "e for 5 \x80\n",
         u"Grüße for 5 €"},
        {std::string("\xFF\xFEG\0r\0\xFC\0\r\0\n\0", 12), u"Grü"},
        {std::string("\0G\0r\0\xFC\0\n", 8), u"Grü"},
        {"\x1B[1mbold\x1B[0m\n", u"\x1B[1mbold\x1B[0m"},
    };
    for (const auto& [bytes, expected] : texts) {
        // The name has no extension, so the kind has to come from the content.
        const fs::path file = write("text", bytes);
        std::u16string line;
        EXPECT_EQ(platform::spooler::kindOf(file), platform::spooler::FileKind::Text);
        EXPECT_TRUE(TextFile(file).readLine(line));
        EXPECT_EQ(platform::toUtf8(line), platform::toUtf8(expected));
    }
    std::string damaged = contentOf(drawing());
    // The header's signature starts here, behind type, size and two rectangles: 4 + 4 + 16 + 16 =
    // 40. The start stays intact, so the file is called a damaged metafile and not something
    // unknown.
    damaged[40] = 'x';
    const std::pair<std::string, const char*> others[] = {
        {"%PDF-1.4\n", "a PDF document"},
        {damaged, "a damaged metafile"},
        {std::string("\x7F"
                     "ELF\2\1\0",
                     7),
         "a program"},
        {std::string("\3\4\0\0\5", 5), "neither a text nor a metafile"}};
    for (const auto& [bytes, kind] : others) {
        const auto result =
            printFiles({.printer = kPrinter, .files = {write("file", bytes)}, .output = folder / "out.pdf"});
        EXPECT_EQ(result.stage, JobStage::Failed);
        EXPECT_THAT(platform::toUtf8(result.problem), testing::EndsWith(kind));
    }
}

TEST_F(PrintFiles, EndsLinesAsAnySystemDoes) {
    // A lone \r ends a line, \r\n ends one and not two, and the \n after it gives the empty line.
    // The final \r ends "four" without starting a fifth line.
    const std::string bytes = "one\rtwo\r\n\nfour\r";
    std::string wide = "\xFF\xFE";
    // These are plain ASCII letters, so a zero after the byte makes a 16-bit unit, low byte first
    // as the mark says.
    for (const char byte : bytes) wide += std::string{byte, '\0'};
    for (const std::string& written : {bytes, wide}) {
        platform::spooler::TextFile text(write("text", written));
        std::vector<std::u16string> lines;
        for (std::u16string line; text.readLine(line);) lines.push_back(line);
        EXPECT_THAT(lines, testing::ElementsAre(u"one", u"two", u"", u"four"));
    }
}

TEST_F(PrintFiles, BreaksWideLettersBeforeTheMargin) {
    std::string wide;
    // Three bytes make one letter in UTF-8. With neither spaces nor line ends among the hundred,
    // the line has to be broken between letters.
    for (int i = 0; i < 100; ++i) wide += "\xE6\xBC\xA2";
    const auto result =
        printFiles({.printer = kPrinter, .files = {write("text.txt", wide)}, .output = folder / "out.png"});
    ASSERT_EQ(result.stage, JobStage::Printed);
    const QImage page = side(result, 1);
    // Searches the top quarter of the side for a dark pixel, between two fractions of its width.
    const auto hasInk = [&](double from, double to) {
        for (int x = static_cast<int>(from * page.width()); x < static_cast<int>(to * page.width()); ++x)
            for (int y = 0; y < page.height() / 4; ++y)
                if (qGray(page.pixel(x, y)) < 128) return true;
        return false;
    };
    // Lines must reach far to the right yet leave the edge free; counting these letters as narrow
    // ones would run them over the margin.
    EXPECT_TRUE(hasInk(0.85, 0.95));
    EXPECT_FALSE(hasInk(0.96, 1));
}

TEST_F(PrintFiles, PutsAPictureWithoutABelievableSizeOnThePage) {
    std::string bytes = contentOf(drawing());
    constexpr LONG kFar = 2'147'483'647;
    // The first frame is 4294967294 units wide, more than a LONG can hold; the second is empty.
    for (const RECT& frame : {RECT{-kFar, -kFar, kFar, kFar}, RECT{}}) {
        // Just the frame is overwritten, so the bounds of what was drawn remain to take a size
        // from.
        std::memcpy(bytes.data() + offsetof(ENHMETAHEADER, rclFrame), &frame, sizeof frame);
        const auto result = printFiles(
            {.printer = kPrinter, .files = {write("big.emf", bytes)}, .output = folder / "out.png"});
        ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
        // With its proper frame the drawing is white in the middle; red there means the square
        // itself was taken as the picture.
        EXPECT_EQ(colourAt(side(result, 1), 0.5, 0.5), kRed);  // as large as what it shows
    }
}

TEST_F(PrintFiles, SaysWhatIsWrongAndLeavesNothingBehind) {
    const fs::path text = write("text.txt", "text"), output = folder / "out.pdf";
    const auto cancel = [](const auto&) { return false; };
    // In the second case one good file comes before the missing one, and still nothing may be
    // printed.
    const std::pair<FilesToPrint, JobStage> cases[] = {
        {{.printer = kPrinter, .files = {}, .output = output}, JobStage::Failed},
        {{.printer = kPrinter, .files = {text, folder / "missing.emf"}, .output = output}, JobStage::Failed},
        {{.printer = u"Nobody's", .files = {text}, .output = output}, JobStage::Failed},
        {{.printer = kPrinter, .files = {text}, .datatype = u"UNHEARD", .output = output}, JobStage::Failed},
        {{.printer = kPrinter, .files = {text}, .output = output, .progress = cancel}, JobStage::Cancelled}};
    for (const auto& [wanted, stage] : cases) {
        const auto result = printFiles(wanted);
        EXPECT_EQ(result.stage, stage);
        // Whoever cancelled knows why, so that case needs no problem text.
        EXPECT_TRUE(stage == JobStage::Cancelled || !result.problem.empty());
        EXPECT_FALSE(fs::exists(output));
        // The job must not stay in the printer's queue either.
        EXPECT_TRUE(platform::spooler::jobsOf(kPrinter).empty());
    }
}

}  // namespace
