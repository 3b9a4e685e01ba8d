// A fiche's layout file: where its texts and pictures stand, on which pages.
//
// It is a row of records. After the keyword and the block's id, each value has a label before it that is not read:
//     BLOC_TEXTE 1 page 1 transp 1 taille 100 gras 0 ital 0 soul 0 barre 0 x 0 ombre 0 r 240 v 230 b 200 fr 0 fv 0 fb 0
//         gauche 40 haut 40 larg 480 haut 60 horiz Gauche vert Haut actif 1 fond Null
//     BLOC_IMAGE 2 page 1 nom tour x 560 y 40 icone 0 larg 0 haut 0
#pragma once

struct CBDFiche;

// A missing file gives no pages. A record that is cut off has zeros and empty words for the rest.
void ParsePageLayout(const char* path, CBDFiche& fiche);
