#!/bin/sh
# Makes the PNG pictures anew after a change of their drawings. Needs rsvg-convert.
set -e
cd "$(dirname "$0")"
rsvg-convert stored_job.svg -o stored_job.png
rsvg-convert stack_into_tray.svg -o stack_into_tray.png
rsvg-convert -z 2 stack_into_tray.svg -o stack_into_tray_fine.png
