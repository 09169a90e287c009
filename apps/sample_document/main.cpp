// Writes the sample document: the pages of a small garden calendar as metafiles, as any drawing program
// would.
#include <windows.h>

#include <filesystem>
#include <iostream>
#include <string>
#include <vector>

#include "kernel/machine.h"
#include "kernel/text.h"

namespace {

constexpr int kWidth = 2100, kHeight = 2970, kMargin = 200;  // an A4 page in tenths of a millimetre
constexpr COLORREF kGreen = RGB(46, 111, 64), kPale = RGB(223, 236, 222), kText = RGB(40, 40, 40);

struct Month {
    const char16_t* name;
    int hoursOfSun;
    int millimetresOfRain;
    const char16_t* work;
};
constexpr Month kMonths[] = {
    {u"March", 115, 48,
     u"Sow peas and broad beans under fleece. Cut roses back to the third bud. Open the greenhouse "
     u"on mild days, and close it before dusk."},
    {u"April", 165, 42,
     u"Plant early potatoes a hand deep. Divide the perennials that flowered less last summer. Slugs "
     u"wake up now: look for them in the evening."},
    {u"May", 205, 62,
     u"After the last cold nights, tomatoes and beans may go out. Mow around the wild flowers, not "
     u"over them. Water in the morning, and seldom but well."},
    {u"June", 215, 70,
     u"Tie up the tomatoes and pinch out their side shoots. Pick strawberries before breakfast. Sow "
     u"carrots a second time."},
    {u"July", 225, 78,
     u"Harvest garlic when half of its leaves are yellow. Cut lavender for drying. Give the hedges "
     u"their shape, once the young birds have flown."},
    {u"August", 205, 64,
     u"Sow spinach and lamb's lettuce for the autumn. Gather seeds in paper bags, dry and labelled. "
     u"Prune the cherries right after the harvest."},
    {u"September", 155, 55,
     u"Pick apples that come off with half a turn. Plant bulbs for the spring, twice as deep as "
     u"they are high. Start a new heap of compost."},
    {u"October", 105, 50,
     u"Bring the pots indoors before the first frost. Leave some leaves lying: hedgehogs live in "
     u"them. Plant trees and berry bushes."},
};

class Page {
public:
    Page(std::filesystem::path file, const char16_t* title) : file_(std::move(file)) {
        const RECT frame = {0, 0, kWidth * 10, kHeight * 10};
        context_ = CreateEnhMetaFileW(nullptr, nullptr, &frame, u"Garden calendar\0Sample document\0");
        // Drawn in tenths of a millimetre, whatever the reference device measures.
        SetMapMode(context_, MM_ANISOTROPIC);
        SetWindowExtEx(context_, kWidth, kHeight, nullptr);
        SetViewportExtEx(
            context_, kWidth * GetDeviceCaps(context_, HORZRES) / (GetDeviceCaps(context_, HORZSIZE) * 10),
            kHeight * GetDeviceCaps(context_, VERTRES) / (GetDeviceCaps(context_, VERTSIZE) * 10), nullptr);
        SetBkMode(context_, TRANSPARENT);
        fill({0, 0, kWidth, 420}, kPale);
        text(title, {kMargin, 170, kWidth - kMargin, 380}, 150, kGreen, FW_BOLD);
    }
    ~Page() {
        const HENHMETAFILE picture = CloseEnhMetaFile(context_);
        std::vector<BYTE> bytes(GetEnhMetaFileBits(picture, 0, nullptr));
        GetEnhMetaFileBits(picture, static_cast<UINT>(bytes.size()), bytes.data());
        DeleteEnhMetaFile(picture);
        if (std::FILE* out = std::fopen(file_.c_str(), "wb")) {
            std::fwrite(bytes.data(), 1, bytes.size(), out);
            std::fclose(out);
        }
    }
    Page(const Page&) = delete;
    Page& operator=(const Page&) = delete;

    void fill(const RECT& area, COLORREF colour) {
        const HBRUSH brush = CreateSolidBrush(colour);
        FillRect(context_, &area, brush);
        DeleteObject(brush);
    }
    /// The bottom of the text.
    int text(const char16_t* words, RECT area, int height, COLORREF colour, int weight = FW_NORMAL,
             UINT format = DT_LEFT) {
        const HFONT font =
            CreateFontW(-height, 0, 0, 0, weight, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, u"Georgia");
        const HGDIOBJ old = SelectObject(context_, font);
        SetTextColor(context_, colour);
        const int used = DrawTextW(context_, words, -1, &area, format | DT_WORDBREAK | DT_NOPREFIX);
        SelectObject(context_, old);
        DeleteObject(font);
        return area.top + used;
    }
    void number(int page) {
        const std::u16string digits = platform::toUtf16(std::to_string(page));
        text(digits.c_str(), {kMargin, kHeight - 220, kWidth - kMargin, kHeight - 120}, 60, kGreen, FW_BOLD,
             DT_CENTER);
    }

private:
    std::filesystem::path file_;
    HDC context_;
};

/// A bar for the sun and one for the rain of each month, the given one in full colour.
void drawChart(Page& page, const Month& current) {
    constexpr int kBottom = 2450, kStep = 200;
    int left = kMargin + 30;
    for (const Month& month : kMonths) {
        const bool isCurrent = &month == &current;
        page.fill({left, kBottom - month.hoursOfSun * 4, left + 70, kBottom},
                  isCurrent ? RGB(240, 170, 40) : RGB(248, 225, 180));
        page.fill({left + 75, kBottom - month.millimetresOfRain * 4, left + 145, kBottom},
                  isCurrent ? RGB(60, 120, 190) : RGB(195, 214, 236));
        const std::u16string name(month.name, 3);
        page.text(name.c_str(), {left - 20, kBottom + 20, left + 180, kBottom + 100}, 50,
                  isCurrent ? kGreen : kText, isCurrent ? FW_BOLD : FW_NORMAL, DT_CENTER);
        left += kStep + 8;
    }
}

void writeDocument(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder);
    int number = 0;
    const auto next = [&] {
        ++number;
        return folder / ("garden-" + std::string(number < 10 ? "0" : "") + std::to_string(number) + ".emf");
    };
    {
        Page cover(next(), u"The garden year");
        cover.fill({kMargin, 900, kWidth - kMargin, 910}, kGreen);
        cover.text(u"A calendar for people who grow things, from March to October",
                   {kMargin, 960, kWidth - kMargin, 1400}, 100, kText);
    }
    for (const Month& month : kMonths) {
        Page page(next(), month.name);
        page.text(month.work, {kMargin, 560, kWidth - kMargin, 1400}, 75, kText);
        page.text(u"Hours of sun and millimetres of rain", {kMargin, 1400, kWidth - kMargin, 1480}, 55,
                  kGreen, FW_BOLD);
        drawChart(page, month);
        page.number(number);
    }
    Page last(next(), u"Until next year");
    last.text(u"Clean the tools, oil the shears, and write down what grew well.",
              {kMargin, 560, kWidth - kMargin, 1200}, 75, kText);
    last.number(number);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::cerr << "Usage: sample_document FOLDER\n";
        return 2;
    }
    try {
        writeDocument(arguments[1]);
    } catch (const std::exception& error) {
        std::cerr << "sample_document: " << error.what() << '\n';
        return 1;
    }
    platform::endProcess(0);
}
