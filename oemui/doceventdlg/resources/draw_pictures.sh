#!/bin/sh
# Makes the PNG pictures anew after a change of their drawings. Needs inkscape.
set -e
cd "$(dirname "$0")"
for drawing in *.svg; do
    inkscape --export-type=png --export-filename="${drawing%.svg}.png" "$drawing"
done
