#pragma once

enum NewPaperControl {
    IDD_NEW_PAPER = 101,
    IDD_NEW_PAPER_RTL,
    IDC_NAME_LABEL = 1001,
    IDC_NAME,
    IDC_KIND_LABEL,
    IDC_KIND
};
enum NewPaperText {
    IDS_NEW_PAPER = 1,
    IDS_NAME,
    IDS_KIND,
    IDS_OK,
    IDS_CANCEL,
    IDS_NOT_KEPT,
    // what papers are made of
    IDS_PLAIN,
    IDS_COATED,
    IDS_COATED_INKJET,
    IDS_BROCHURE,
    IDS_PHOTO,
    IDS_PHOTO_RAG,
    IDS_CANVAS,
    IDS_WATERCOLOR,
    IDS_FILM,
    IDS_BACKLIT,
};
