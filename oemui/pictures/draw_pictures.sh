#!/bin/sh
# Makes the PNG pictures anew after a change of their drawings. Needs rsvg-convert and ImageMagick.
set -e
cd "$(dirname "$0")"
work=$(mktemp -d)
trap 'rm -r "$work"' EXIT

dialog='#f0f0f0'
olive='#808000'

# A bitmap has no transparency of its own: a key colour stands for what is left free. Edges that are covered in part
# mix with the ground that the picture will lie on.
bitmap() { # DRAWING GROUND KEY [NAME] [CHANGE...]
    drawing=$1 ground=$2 key=$3 name=${4:-$1}
    [ $# -gt 3 ] && shift 4 || shift 3
    rsvg-convert -z "${zoom:-1}" "$drawing.svg" | convert - "$@" "$work/drawing.png"
    convert "$work/drawing.png" -background "$ground" -alpha remove \
        \( "$work/drawing.png" -alpha off -fill "$key" -colorize 100 \) \
        \( "$work/drawing.png" -alpha extract -threshold 0 -negate \) \
        -composite -alpha off -strip -define png:color-type=2 "$name.png"
}
# White where the ground shall stay.
mask() { # DRAWING NAME
    rsvg-convert -z "${zoom:-1}" "$1.svg" | convert - -alpha extract -threshold 0 -negate -strip "$2.png"
}
coloured() { # DRAWING COLOUR NAME
    sed "s/currentColor/$2/" "$1.svg" >"$work/coloured.svg"
    rsvg-convert "$work/coloured.svg" | convert - -background "$dialog" -alpha remove -alpha off -strip \
        -define png:color-type=2 "$3.png"
}

# On a button: at double scale as sharp as its text.
for zoom in 1 2; do
    rsvg-convert -z $zoom ask_again.svg >"$work/ask_again_$zoom.png"
done
convert "$work"/ask_again_[12].png -strip ask_again.ico

for icon in changed_mark colour_settings in_gray unfitting_mark; do
    rsvg-convert "$icon.svg" | convert - -strip "$icon.png"
done

for picture in application balloon image_shift new_paper plan portrait sheet_landscape sheet_portrait; do
    bitmap $picture "$dialog" "$dialog"
done

# A sheet before it is folded, with the fold that is being tuned, and behind the finisher.
fold() { # FOLD VIEW NAME [CHANGE...]
    for upright in 0 1; do
        awk -v fold="$1" -v view="$2" -v upright=$upright -f folds.awk >"$work/fold.svg"
        name=fold_$1_$3
        [ $upright = 0 ] || name=${name}_portrait
        (shift 3 && bitmap "$work/fold" "$dialog" "$dialog" "$name" "$@")
    done
}
rsvg-convert reversed_order.svg >"$work/reversed_order.png"
for fold in half narrow letter z; do
    for view in flat first in out; do
        fold $fold $view $view
    done
done
for fold in letter z; do
    fold $fold second second
done
for fold in half narrow z; do
    for view in in out; do
        fold $fold $view ${view}_reversed "$work/reversed_order.png" -composite
    done
done
for shortcut in own_settings shortcut*.svg; do
    bitmap "${shortcut%.svg}" white white
    zoom=2
    bitmap "${shortcut%.svg}" white white "${shortcut%.svg}_fine"
    zoom=1
done

while read -r name colour; do
    coloured swatch "$colour" "swatch_$name"
done <<END
gray #808080
red #ff0000
yellow #ffff00
green #00a000
cyan #00ffff
blue #0000ff
magenta #ff00ff
END
while read -r name colour; do
    coloured ink "$colour" "ink_$name"
done <<END
cyan #1ba5c8
magenta #d43a86
yellow #f0bf26
black #2b2b2b
END

# What the photo settings do, shown on the portrait: a step for each choice.
effect() { # NAME CHANGE...
    name=$1
    shift
    convert portrait.png "$@" -strip -define png:color-type=2 "effect_$name.png"
}
sed '/id="pupils"/{s/#0d0a08/#e8281c/;s/1\.7/2.7/g}' portrait.svg >"$work/red_eyes.svg"
rsvg-convert "$work/red_eyes.svg" | convert - -alpha off -strip -define png:color-type=2 effect_red_eyes_1.png
effect red_eyes_2
effect focus_1 -blur 0x1.6
effect focus_2
step=0
for light in 0.5 0.75 1 1.4; do
    step=$((step + 1))
    effect light_$step -gamma $light
done
step=0
for contrast in 0 3 5 7; do
    step=$((step + 1))
    effect contrast_$step +level 20,85% -sigmoidal-contrast ${contrast}x50%
done
step=0
for blur in 1.4 0.9 0.5 0; do
    step=$((step + 1))
    effect sharpness_$step -blur 0x$blur
done
step=0
for grain in 25 40 60 100; do
    step=$((step + 1))
    effect smoothing_$step -filter point -resize $grain% -resize 157x112!
done

# Logos and what stands on the small picture of the sheet, and all twice as large for fine screens.
marks() { # SUFFIX
    for logo in logo logo_small; do
        bitmap $logo "$dialog" "$dialog" $logo$1
        mask $logo ${logo}_mask$1
    done
    for mark in cut_line scissors fold_side half_fold turn_side turn_up z_fold; do
        bitmap $mark white white $mark$1
    done
    bitmap turn_side white white turn_side_left$1 -flop
    bitmap turn_up white white turn_up_left$1 -flop
    bitmap half_fold white white half_fold_landscape$1 -transpose
    bitmap z_fold white white z_fold_landscape$1 -transpose
}
marks ''
zoom=2
marks _fine
zoom=1

for sign in conflict conflict_pressed; do
    bitmap $sign "$dialog" "$olive"
    bitmap $sign "$dialog" "$olive" ${sign}_right_to_left -flop
done

# A cursor file of one picture: where it points, and the picture as a bitmap with its mask.
rsvg-convert hand.svg | convert - "$work/hand.ico"
{
    printf '\0\0\2\0\1\0'
    tail -c +7 "$work/hand.ico" | head -c 4
    printf '\14\0\2\0'
    tail -c +15 "$work/hand.ico"
} >hand.cur
