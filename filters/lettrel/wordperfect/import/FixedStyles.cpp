// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FixedStyles.h"

// Holds constant pieces of ODF markup that have no root element, so whoever writes them has to put
// the right element around them and declare the namespaces. The pieces refer to each other by
// name: the master pages name the page layouts, and the endnote settings among the styles name a
// master page. A name changed in one piece has to change in the others. The arrays are filled when
// the program starts, so initializers of globals elsewhere can't count on them.
const QByteArray FixedStyles::fontFaces = R"(
<style:font-face style:name="StarSymbol" svg:font-family="StarSymbol" style:font-charset="x-symbol"/>
)";

// Parents are found by name, as in the chain from Table_Heading to Table_Contents, Text_Body and
// Standard. Text_body and Text_Body are two styles, since case matters: List builds on the first,
// Table_Contents on the second. A style:name can't contain blanks, so the name with a blank stands
// in style:display-name. ListStyle refers to Numbering_Symbols and Bullet_Symbols, and the notes
// configurations refer to the four styles for note symbols and anchors, so these names have to
// stay the same in both places.
const QByteArray FixedStyles::styles = R"(
<style:default-style style:family="paragraph">
  <style:paragraph-properties style:text-autospace="ideograph-alpha" style:punctuation-wrap="hanging" style:line-break="strict"
    style:writing-mode="page" style:tab-stop-distance="0.5in"/>
  <style:text-properties style:use-window-font-color="true"/>
</style:default-style>
<style:default-style style:family="table"/>
<style:default-style style:family="table-row"><style:table-row-properties fo:keep-together="auto"/></style:default-style>
<style:default-style style:family="table-column"/>
<style:style style:name="Standard" style:family="paragraph" style:class="text"/>
<style:style style:name="Text_body" style:display-name="Text body" style:family="paragraph" style:parent-style-name="Standard" style:class="text"/>
<style:style style:name="Text_Body" style:display-name="Text Body" style:family="paragraph" style:parent-style-name="Standard" style:class="text"/>
<style:style style:name="List" style:family="paragraph" style:parent-style-name="Text_body" style:class="list"/>
<style:style style:name="Header" style:family="paragraph" style:parent-style-name="Standard" style:class="extra"/>
<style:style style:name="Footer" style:family="paragraph" style:parent-style-name="Standard" style:class="extra"/>
<style:style style:name="Caption" style:family="paragraph" style:parent-style-name="Standard" style:class="extra"/>
<style:style style:name="Footnote" style:family="paragraph" style:parent-style-name="Standard" style:class="extra"/>
<style:style style:name="Endnote" style:family="paragraph" style:parent-style-name="Standard" style:class="extra"/>
<style:style style:name="Index" style:family="paragraph" style:parent-style-name="Standard" style:class="index"/>
<style:style style:name="Table_Contents" style:display-name="Table Contents" style:family="paragraph" style:parent-style-name="Text_Body" style:class="extra"/>
<style:style style:name="Table_Heading" style:display-name="Table Heading" style:family="paragraph" style:parent-style-name="Table_Contents" style:class="extra"/>
<style:style style:name="Numbering_Symbols" style:display-name="Numbering Symbols" style:family="text"/>
<style:style style:name="Bullet_Symbols" style:display-name="Bullet Symbols" style:family="text"/>
<style:style style:name="Footnote_Symbol" style:display-name="Footnote Symbol" style:family="text">
  <style:text-properties style:text-position="super 58%"/>
</style:style>
<style:style style:name="Endnote_Symbol" style:display-name="Endnote Symbol" style:family="text">
  <style:text-properties style:text-position="super 58%"/>
</style:style>
<style:style style:name="Footnote_anchor" style:display-name="Footnote anchor" style:family="text">
  <style:text-properties style:text-position="super 58%"/>
</style:style>
<style:style style:name="Endnote_anchor" style:display-name="Endnote anchor" style:family="text">
  <style:text-properties style:text-position="super 58%"/>
</style:style>
<text:notes-configuration text:note-class="footnote" text:citation-style-name="Footnote_Symbol"
  text:citation-body-style-name="Footnote_anchor" style:num-format="1" text:start-value="0"
  text:footnotes-position="page" text:start-numbering-at="document"/>
<text:notes-configuration text:note-class="endnote" text:citation-style-name="Endnote_Symbol"
  text:citation-body-style-name="Endnote_anchor" text:master-page-name="Endnote" style:num-format="i" text:start-value="0"/>
<text:linenumbering-configuration text:number-lines="false" text:offset="0.1965in" style:num-format="1"
  text:number-position="left" text:increment="5"/>
)";

// Both layouts are 8.5 by 11 inches with margins of one inch, which leaves 6.5 by 9 inches for
// text. They differ in the line above footnotes: PM1 gives no distances and no width for it.
// OdgGenerator writes a PM0 of its own for drawings and doesn't take this one, so the two must not
// get into the same document.
const QByteArray FixedStyles::pageLayouts = R"(
<style:page-layout style:name="PM0">
  <style:page-layout-properties fo:margin-bottom="1.0000in" fo:margin-left="1.0000in" fo:margin-right="1.0000in" fo:margin-top="1.0000in"
    fo:page-height="11.0000in" fo:page-width="8.5000in" style:print-orientation="portrait">
    <style:footnote-sep style:adjustment="left" style:color="#000000" style:distance-after-sep="0.0398in"
      style:distance-before-sep="0.0398in" style:rel-width="25%" style:width="0.0071in"/>
  </style:page-layout-properties>
</style:page-layout>
<style:page-layout style:name="PM1">
  <style:page-layout-properties fo:margin-bottom="1.0000in" fo:margin-left="1.0000in" fo:margin-right="1.0000in" fo:margin-top="1.0000in"
    fo:page-height="11.0000in" fo:page-width="8.5000in" style:print-orientation="portrait">
    <style:footnote-sep style:adjustment="left" style:color="#000000" style:rel-width="25%"/>
  </style:page-layout-properties>
</style:page-layout>
)";

// "Endnote" is the name that text:master-page-name gives in the endnote configuration above. PM0
// and PM1 have to be among the page layouts of the same document.
const QByteArray FixedStyles::masterPages = R"(
<style:master-page style:name="Standard" style:page-layout-name="PM0"/>
<style:master-page style:name="Endnote" style:page-layout-name="PM1"/>
)";
