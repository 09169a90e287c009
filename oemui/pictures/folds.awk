# Draws a sheet that is folded, or how the finisher will fold it.
#     awk -v fold=half|narrow|letter|z -v view=flat|first|second|in|out [-v upright=1] -f folds.awk
# Landscape sheets lie on their long side and have their folds upright; portrait ones are turned.

function lines(x, y, dx, dy, high, colour,    i, from, to) {
    # Text runs across the folds of a landscape sheet, along those of a portrait one.
    for (i = 0; i < 5; i++) {
        from = 0.16; to = i == 4 ? 0.6 : 0.84
        if (!upright)
            stroke(x + from * dx, y + from * dy + high * (0.2 + 0.14 * i), (to - from) * dx, (to - from) * dy, i ? colour : dark, i ? 2 : 3)
        else if (0.2 + 0.15 * i < 0.9)
            stroke(x + dx * (0.2 + 0.15 * i), y + dy * (0.2 + 0.15 * i) + high * from, 0, high * (to - from), i ? colour : dark, 2)
    }
}
function stroke(x, y, dx, dy, colour, width) {
    printf "<path d=\"M%.1f %.1f l%.1f %.1f\" stroke=\"%s\" stroke-width=\"%s\"/>\n", x, y, dx, dy, colour, width
}
function panel(x, y, dx, dy, high, fill, printed) {
    printf "<path d=\"M%.1f %.1f l%.1f %.1f v%.1f l%.1f %.1f z\" fill=\"%s\" stroke=\"%s\" stroke-linejoin=\"round\"/>\n", \
        x, y, dx, dy, high, -dx, -dy, fill, dark
    if (printed) lines(x, y, dx, dy, high, fill == paper ? "#c3cad3" : "#a9b3be")
}
function crease(x, tuned) {
    printf "<path d=\"M%.1f %d V%d\" stroke=\"%s\" stroke-width=\"%s\" stroke-dasharray=\"5 3\"/>\n", \
        x, tuned ? 9 : 14, tuned ? 80 : 75, tuned ? blue : dark, tuned ? 2 : 1
    if (tuned)
        printf "<path d=\"M%.1f 6.5 h26 m-22 -4 l-5 4 l5 4 m18 -8 l5 4 l-5 4\" fill=\"none\" stroke=\"%s\" stroke-width=\"1.7\"/>\n", x - 13, blue
}

BEGIN {
    paper = "#ffffff"; shade = "#e6eaef"; back = "#d3d9e0"; dark = "#5f6b7a"; blue = "#1f6fd0"
    print "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"110\" height=\"84\" viewBox=\"0 0 110 84\">"
    # Turned about its diagonal, and small enough to stand.
    if (upright) print "<g transform=\"matrix(0 0.74 0.74 0 22 1.5)\">"
    three = fold == "letter" || fold == "z"
    if (view == "flat" || view == "first" || view == "second") {
        left = 9.5; wide = 91; high = 60
        panel(left, 14.5, wide, 0, high, paper, 0)
        first = fold == "half" ? 0.5 : fold == "narrow" ? 0.4 : 1 / 3
        second = three ? 2 / 3 : 1
        lines(left, 14.5, wide * first, 0, high, "#c3cad3")
        lines(left + wide * first, 14.5, wide * (second - first), 0, high, "#c3cad3")
        if (three) lines(left + wide * second, 14.5, wide * (1 - second), 0, high, "#c3cad3")
        crease(left + wide * first, view == "first")
        if (three) crease(left + wide * second, view == "second")
    } else if (fold == "letter") {
        # Both flaps close over the print; which one lies on top is the choice.
        top = view == "out"
        panel(38, 12, 36, 0, 58, paper, 1)
        if (top) panel(74, 12, -27, 8, 58, back, 0)
        panel(38, 12, 27, top ? 11 : 8, 58, back, 0)
        if (!top) panel(74, 12, -27, 11, 58, back, 0)
    } else if (fold == "z") {
        lean = view == "in" ? 9 : -9
        y = view == "in" ? 8 : 17
        panel(16, y, 25, lean, 58, paper, 1)
        panel(41, y + lean, 25, -lean, 58, shade, 1)
        panel(66, y, 25, lean, 58, paper, 1)
    } else {
        wide = fold == "half" ? 31 : 24
        if (view == "in") {
            panel(48 - wide, 18 - wide / 3, wide, wide / 3, 60, paper, 1)
            panel(48, 18, 31, -31 / 3, 60, shade, 1)
        } else {
            panel(22, 16, 46, -8, 58, back, 0)
            panel(22, 16, fold == "half" ? 46 : 34, 4, 58, paper, 1)
        }
    }
    if (upright) print "</g>"
    print "</svg>"
}
