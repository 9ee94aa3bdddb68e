#include <map>

#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "tools/profile-text/ProfileText.h"
#include "tools/profile-text/SelectorNumbers.h"
#include "tools/profile-text/ValueText.h"

namespace {

constexpr const char* kActionsHead = R"(# Actions

Made by `tools/make-profile --update-docs`; do not edit. `tools/make-profile IN.txt OUT.nal` makes an action list of:

    actions "Round ends"             # then, at will: description "…", author "…", company "…"
    "Select all"                     # a class, an ID or a name
    GOVChangeLineCap LineCap=1
    1163 error CompareOperator=3
      NumOfPages=$PageCount          # a line that begins with a parameter continues the one before it

Selectors and operators (AND, OR, NOT) stand in postfix form before the actions that work on their selection. An action
reports as a `warning`, or as it says: `error`, `signoff`, `silent`. What is not named keeps the default that stands
below. Lists, points and rectangles have commas between their numbers; lengths are points, and full ink is 1. A color has one
number for gray, three for RGB or four for CMYK; a font is the name of one that is installed. What other numbers stand for is
told here, and for selectors behind their table. A number in the place of a parameter is a tag of the stored form. Parameters
without a default below take values that no text can give, except for ICC profiles, which are named by their files.

`$Name` takes the value from a variable, for instance from a job ticket. Where that is an empty name, nothing has it. The run
stops when the list would then remove or hide more than with a name, such as all layers but that of the ticket. Where a job
is meant to have none, its ticket gives a name that nothing has, such as `none`. Each list is judged by itself, so what hides
all layers and what shows that of the ticket belong in one list.

Within other words or in quotation marks `$Name` prints as it stands. Let the XPath of the set put the words around it, as
in `concat('Job ', /job/@number)`.

Pages with transparency may blend in RGB, as from Inkscape, cairo and LibreOffice. Then a press mixes all inks anew: black
text prints in four, also that of a stamp. So a list that is about inks ends with `"Select all"` and `3145 BlendCS=3`, which let
pages blend in CMYK. Light that blended in RGB, such as a glow in Screen, may get a pale box around it there.
Soft shadows from Inkscape would lie on colors like fog, unless the example `print-check-with-fixes` runs before.

`GOVChangeRemoveTrans` does not flatten: it makes transparent objects opaque, which can hide what lies beneath them.
RGB pictures that multiply with CMYK colors keep their hue only where `GOVChangeColorManagement` names the profiles.
Where overprint takes its place, the report names the pages that look different in viewers that don't show it.

`GOVChangeCreateVarnish` covers each selected group with a rectangle. For white or varnish in the shape of the artwork,
select texts, line art, images and shading objects in place of all. With `Overprint=true` the artwork prints beneath it; with
`Overprint=false`, as for foil, it is cut out.

These lines put white ink beneath the artwork of a dark shirt or a clear sticker, but not beneath its cut lines and varnish.
The last two bring the white to the front, since shadows and fades take some of it away where they lie upon it. Areas that a
pattern fills get white in its gaps, too.
Browsers and other viewers that don't show overprint then show a white page:

    "Select all"
    3145 BlendCS=3
    "Select text segments"
    "Select line art"
    "OR"
    "Select images"
    "OR"
    "Select shading objects"
    "OR"
    2006 SelectAll=false ColorName="(CutContour|Dieline|Crease|Perforation|Varnish).*" RegularExpression=true
    "NOT"
    "AND"
    2060 VarnishName="White" Overprint=true
    2082
    1113 LayeringAction=2

A white ground, as LibreOffice lays beneath the whole page, gets white ink as well: look at that plate before it is printed.

The surest way to a cut line or another spot color is the drawing program. Else select what has a certain color, let `2060` lay
the ink over it, and switch off the fill or stroke beneath by `1007`. All else in that color comes along, so look at the plates.
`2011` wants the very numbers of the file, and programs round them: #C9A227 is 0.788235, 0.635294, 0.152941 from Inkscape, but
0.7882, 0.6353, 0.1529 from Chromium. The range of `1229` takes both, and with `CheckConvertedValues=true` also colors with an ICC
profile, as R writes them.

This list reports pages that lack a cut line, or have it on a hidden layer, and lets varnish and white ink print over the artwork
where they cut it out. `"NOT"` in place of `CompareOperator=1` would report every document, since it also selects the document
itself:

    2006 SelectAll=false ColorName="CutContour"
    4360 SelectType=8
    "NOT"
    "AND"
    2071 CompareOperator=1 PageObjectOnly=true
    2079 error ReportString="No cut line"
    2006 SelectAll=false ColorName="(CutContour|Varnish|White).*" RegularExpression=true
    1003

`GOVChangeRenameSpot` takes the old and the new name as tags, one pair for each action, such as
`3161 1=1 100="Dieline" 101="CutContour"`. With `RegularExpression=true` the old one is a pattern; `.*` means all spot colors, but
neither registration marks, in "All", nor "Black" and the like, which a pattern has to spell. To change how the ink looks on
screen as well, take `3191 OrigName="White" Type=3 TargetName="Gold" C=0.2 M=0.3 Y=0.7`.

`GOVChangeSubstituteFont` takes the names of two fonts so, also one pair for each action:
`1040 1=1 2="ArialMT" 3="LiberationSans"` sets what is in Arial in Liberation Sans.

`GOVChangeSelectionToForm` brings the selection to the front, where panels and pictures hide the words on them. `2082` and
`1113 LayeringAction=3` behind it send it to the back, where a colored or white ground hides it. What lies in a form already
stays there, without a word, such as many pictures of browsers, and whole pages of theirs.

Check 1147, for small text of many separations, looks at the size alone. Put the selector `1226 Operator=5 RefNum=4` before
it, else it reports small black text as well.

Check 4731 measures the whole sheet, where registration marks have 400% of ink. Within the trim box, and over 3 mm, it is
`4731 PageBoxType=4 WindowSide=8.5`.

Check 3122 reports a page whose bleed is so on all four sides, since facing pages need none between them. Where it may be
missing on no side, take `3172 Purpose=778 MinBleedOffset=8.504`, which reports art boxes, too.

Check 2105 lets only documents pass that a run with `--certify` found without errors, and that no other program changed
since. Give it `ProfileCheckOn=false`: it asks for a certain profile, and a text can't name one. `HistoryTallyviewOn=true`
alone misses what others appended, such as comments, and belongs to `PreflightCheckOn=true`.

Check 4762 reports links whose server does not answer, but not those to a page that the server no longer has. An address
without a server, such as `shop.html`, is always reported.

The `TopMargin` of `GOVChangeTransformPage` keeps the lower edge of the page free, and its `BottomMargin` the upper one, as
stored lists expect.

The `OperationType` of `GOVChangeTransformPage` centers the content (1), puts it into the upper left (2), upper right (3),
lower left (4) or lower right corner (5), shrinks it to fit (6), moves it by `TransformX` and `TransformY` (7), makes it fit
(8), scales it (9), mirrors it from left to right (10) or upside down (11), or turns it by `TransformX` degrees (12).
What is fitted or scaled also moves into the middle, such as the last lines of a chapter. For the margins of a copier,
`2018 TransformX=0.95 TransformY=0.95 ScaleXYUseAnchorPoint=true` shrinks all pages alike. With `ReferenceCorner=1` their lower
left corner stays: so `2018 TransformY=0.985` with these two makes up for the stretch of a flexo plate, and one
`4702 ScaleY=0.985` behind it takes all page boxes along.
What somebody cropped off a page stays hidden when its content is centered, put into a corner, fitted or scaled. Only
`PageBoxType=2` mirrors or turns cropped pages in place: by default they go by the whole sheet, and may show what was cropped
off, or nothing. Printer's marks that show are content, too, and may end within the trim box: `1045 Type=3 PageBoxToType=4`
before it hides them, and they stay in their place.

`GOVMoveObjectsInOutBox` moves each object by itself, but lines of text as a whole, with what underlines or marks their words.
Browsers and LibreOffice cut their pages off at the edge: of what hangs over it there, 3176 brings in photos, and only behind
`"Select images"`. Drawings and words stay, as their parts would be pushed onto each other.

`4340 Rotate=90` turns pages to that angle, not by it. Photos of phones often have an angle already: `4341` before it makes
that part of their page, so that all turn alike.

`GOVChangeScaleEntirePage` brings pages to a size in points, or with `ScaleMode=1` to a share of theirs: `4303 ScaleMode=1
TargetPageWidthPercent=10 TargetPageHeightPercent=10` makes a banner at 1:10 as large as its print. Acrobat shows only 14,400 pt
of a page, some 5 m, and PDF/A-2 allows no more: longer banners stay at 1:10.

The `Operator` or `CompareOperator` of selectors and checks is smaller (1), at most (2), equal (3), not equal (4), at least (5)
or larger (6). A selector takes what is so, and a check wants it to be so: `1163 CompareOperator=3 NumOfPages=4` reports all but
four pages. Some differ. `GOVCheckLineWidth` and `GOVCheckFlatness` want at least (1) or at most (2) their value. What looks at
the ink of objects, such as 4334 and 1153, has smaller (1), larger (2), at most (3), equal (4), not equal (5) and at least (6),
and so has `GOVSelectFlatness`. The `Comparator` of resolutions is smaller (0), at most (1), larger (2) and at least (3). These
checks and 4731 report what is so.

The `InfoType` of `GOVSelectByDocInfo` and `GOVCheckInfoString` is the title (1), subject (2), author (3), keywords (4),
producer (5) or creator (6). The `Operation` of `GOVSelectByDocInfo` is "equals" (1), "does not equal" (2), "is empty" (3),
"contains" (4) or "does not contain" (5). `GOVCheckInfoString` has no third one, so that "contains" is 3 there. With
`RegularExpression=true` a pattern has to fit the whole text, here and in names: `".*Invoice.*"` finds the word anywhere.

`3174 CheckICCregistration=true ICCRegistration=FOGRA39 PDFXVersion=4` asks for an output intent with this printing
condition, by the name that the ICC registers. The `PDFXVersion` is PDF/X-1a:2001 (0), PDF/X-3:2002 (1), PDF/X-1a:2003 (2),
PDF/X-3:2003 (3), PDF/X-4 (4), PDF/X-4p (5), PDF/A-1 (6) or PDF/A-2 (7).
`3173` with these sets the condition, but no ICC profile, without which no document is PDF/X-4. The item `OutputIntent` of a
profile sets both. The `Version` of `GOVChangePDFXVersionKey` has the numbers of PDF/X, too. That of
`GOVChangePDFAVersionKey` is PDF/A-1a (0), PDF/A-1b (1), PDF/A-2a (2), PDF/A-2b (3) or PDF/A-2u (4).

The `SourceFile` of `GOVAddPages` becomes part of the action list, which goes on adding these pages when the file has
others: make the list anew after each change. Without `HasStopCondition=false`, pages are added only until the document
has `NumOfPages`, which most have already. One also comes behind the last page, unless `AfterLastPage=false` is there.
Pages of a `SourceFilePageRange` keep the order of their file, so `"8,1"` adds page 1 first. Another order takes one action for
each part of it.

`GOVChangeOverprint` leaves the overprint mode as it is, and most files have mode 0, in which black in CMYK clears the other
inks although it overprints. `GOVChangeOPM State=1` behind it mends that.
Its `FillRequest` and `StrokeRequest` let a color overprint (2), knock out (0) or stay as it is (999). Take its ID 1003: 1016
and 1017 do the same to all that is selected, but always report black text that overprints and white text that knocks out.

`GOVChangeProcessToSpot` leaves out the inks that a color lacks. Where gray or a picture overprints, or any color in mode 0,
as from ReportLab, the ground then shows through. `Option=1` keeps all inks there.

`GOVChangeLineCap` leaves dotted and dashed lines as they are where other ends would make their dots vanish or close their
gaps.

`GOVChangePointSize` gives each text its size where it stands. Browsers write each letter by itself, so that larger ones run
into each other there, and smaller ones stand apart.

`NewCharSpacing` and `WordSpacing` are shares of the font size: `1014 NewCharSpacing=0.02` adds 0.2 pt to each letter of text
in 10 pt. Pieces of a line keep their places, so text of browsers may run into itself. `GOVChangeWordSpacing` leaves text alone
whose blanks have two bytes, as those of browsers have. Vertical text, as in Japanese, needs a minus sign: `-0.02` adds 0.2 pt.

The `FillSetting` and `StrokeSetting` of `GOVChangeFillStroke` switch fill and stroke on (2) or off (0), or leave them (1).

`GOVChangeInitialView` leaves what is 0. Its `NavigationTab` shows the page alone (1) or beside it the bookmarks (2), small
pages (3), attached files (4) or layers (5). Its `PageLayout` is that of the viewer (1), single pages (2) that scroll (3), or
two pages (4) that scroll (5), also behind a cover (6, and 7 that scroll). Its `Magnification` is that of the viewer (1), 100%
(2), the page (3), its width (4), its height (5), the width of its content (6) or `CustomMagnification=125` (7). The
`OpenPage` is a page's label or number. The title bar shows the title of the document with `FileName=2`, and the name of the
file with 1. `FitWindow`, `CenterWindow` and `FullScreen` are off (1) or on (2); `Menubar`, `Toolbar` and `WindowControl`
hidden (1) or shown (2).

`GOVCheckActions` allows the kinds of actions that are `true`, and reports all others. `GOVChangeRemoveActions` removes those
that are `true`, which are most of them by default, also links.

The `Flags` of `GOVChangeRemoveMetaInfo` are the sum of what goes: annotations (1), thumbnails (2), article threads (4), page
labels (8), capture info (16), bookmarks (32), tags (64), job tickets (128) and named destinations (256). Without them it
removes nothing, and it never takes the title or the author, as `GOVChangeDocumentInfo` does. The `Change` of that one
is the producer (0), title (1), subject (2), author (3), creator (4) or keywords (5).

A black bar leaves the name beneath it in the file. This list makes pictures of all pages, with what was filled in, typed,
stamped or drawn on them, such as signatures and other black bars, and takes out what may repeat the name: what was cropped off,
hidden layers, earlier versions, bookmarks, tags, notes, scripts, links and their destinations. Only attached files and other
metadata stay, such as the title and the small picture of the page that Illustrator keeps there:

    "Select all"
    4806
    3212
    2062 AnnotationTypes=3743728
    3181
    4821
    "Select all"
    2058 Object=2 Width=200 Height=15 HasFillColor=true FillColor=0,0,0,1 HasStrokeColor=false
      Box=2 BoxRelative=1 ObjectRelative=1 BoxOffsetX=72 BoxOffsetY=700
    1044 Type=3 PageBoxToType=2
    4826
    4744 RenderPPI=300 BlendSpace=3
    2101
    2050 Flags=358
    2062
    2065
    1220
    "Remove selection"

Each page gets the bar at the same distance from its lower left corner. On landscape pages and those of another size it may miss
the name or lie out of sight, so look at all of them.

A page with a font that is missing here can't become a picture, and the run reports a failure. The last two lines take all text
off such a page, or the name would still lie beneath the bar. A name in a picture, such as a scan, does: don't give away a file
with that failure.

An action list converts colors by plain formulas, and pictures lose theirs, unless the host manages colors or this action
stands first. Its profiles are files beside the text, or in the library's folder `ICC`:

    GOVChangeColorManagement CMMMode=1 UseBlackPointCompensation=true
      SourceDeviceGray=Gray.icc SourceDeviceRGB=sRGB.icc SourceDeviceCMYK=fogra39.icc SourceLab=LCMSLABI.ICM
      TargetDeviceGray=Gray.icc TargetDeviceRGB=sRGB.icc TargetDeviceCMYK=fogra39.icc

Its `RenderingIntent` is that of each object (0), perceptual (1), saturation (2), relative (3) or absolute colorimetric (4).
`AllObjectsSame=false CMMMode_Images=1` gives images settings of their own, whose names end in `_Images`. They need all their
profiles again.

With another profile as `TargetDeviceCMYK`, `GOVChangeConvertColor` brings CMYK to another press, and mixes black text from all
inks, also that in gray, as LaTeX and Word have it. These lines convert only what has more than one ink and no spot color. Black
outlines of colored areas go with these, and black text in RGB gets four inks, unless the example `gray-text` runs before. Run
the list once, since each run converts anew:

    1226 Operator=6 RefNum=1
    2006
    "NOT"
    "AND"
    2007
    "Select all"
    3145 BlendCS=3

The colors of `GOVChangeColorSet` are tags: 3 is their number, 10 to 13 are the inks of the first in percent, 14 says that it is
a spot color, and 15 names it; those of the second begin with 20. Tag 2 is the color for pictures: black (-1) or the first one
(0). So `3192 2=-1 3=1 10=100 11=60 12=0 13=0 14=true 15="HKS 43 K"` gives texts and line art the nearest tint of black or of
that spot color, and pictures and gradients black. It needs the `GOVChangeColorManagement` above, with `TargetLab=LCMSLABI.ICM`
in it, and `"Select all"` and `3145 BlendCS=3` behind it, or pages with transparency may still print in four inks.

`GOVChangeApplyDeviceLink` needs none of that, but a device link, such as one that saves ink: `ApplyDeviceLinkInfo=link.icc`.
A link leaves colors with an ICC profile alone, such as photos of web pages: `2074` before it takes the profiles off.

The curves of `GOVChangeColorCurve` are tags: 1 is their number, 201 the name of the first and 202 its points, 203 and 204
are the second, and so on. These make the midtones of all inks lighter, for a press with much dot gain, and those of black less.
What is gray or RGB has curves of its own, from black to white:

    4794 1=4 201="Combined-Other" 202="0;0;1;1;0.3;0.2;0.7;0.6" 203="BuiltIn-Black" 204="0;0;1;1;0.3;0.25;0.7;0.65"
      205="BuiltIn-Gray" 206="0;0;1;1;0.3;0.35;0.7;0.75" 207="Combined-RGB" 208="0;0;1;1;0.3;0.4;0.7;0.8"
    "Select all"
    3145 BlendCS=3

The points are the start, the end and the two handles of a Bezier curve; eight more numbers go on with it. A name is that of a
spot color behind `Spot-`, or `BuiltIn-` with `Cyan`, `Magenta`, `Yellow`, `Black`, `Gray`, `Red`, `Green`, `Blue`, `L`, `a` or
`b`. `Combined-Other` is for inks that have no curve of their own, `Combined-RGB` and `Combined-CMYK` come on top of those.

These turn the colors of drawings in RGB and gray around, so that white lines on black ground become black on white. Bare paper
stays white, so black text on it vanishes. Black and white scans have no tones and stay as they are, unless
`4744 RenderPPI=400 BlendSpace=2 CompressionType=1` makes them gray before:

    4794 1=2 201="Combined-RGB" 202="0;1;1;0;0.33;0.67;0.67;0.33" 203="BuiltIn-Gray" 204="0;1;1;0;0.33;0.67;0.67;0.33"

`GOVChangeConvertColor ConvertToType=520` makes objects gray. `3145 BlendCS=3` belongs behind it also where pages blend in gray:
some presses print these in all four inks.
What blends in "Difference" or "Exclusion", as on some web pages, prints in black then, and the report names the page. These
lines before it make gray pictures of such pages:

    4390 BlendNormal=false BlendCompatible=false BlendMultiply=false BlendDarken=false
    2071
    4744 RenderPPI=400 BlendSpace=2

Gray leaves the yellow lines of a plan faint. Before it, `"Select line art"` and `2009 State=3 StrokeColor=0,0,0,1` make lines
black, and `"Select text segments"` and `2009 State=2 FillColor=0,0,0,1` texts. Among these may be rims around names and light
words on dark ground, so look at the pages.

`GOVChangeOC` has two IDs. 4361 puts the selected objects into the layer `LayerName`, which it makes when need be. 4828 takes
layers that are there, from the selection below that of the objects: `4817 LayerName="Cut"`, then `1221`, then `4828`. Both take
the objects out of other layers, and show what these hid, such as the text of other languages, unless
`RemoveFromOtherLayers=false` is there.

The `SelectType` of `GOVSelectOptionalContent` is what lies in layers (1) or in none (2), and what is shown (4) or hidden by
them (8). So `4360 SelectType=8`, then `"Remove selection"`, then `"Select all"` and `4793` take out what a plan hides, before
others get it. `GOVChangeOCFlatten` goes by what is printed, and leaves no layers. `GOVChangeRemoveFromOC` also shows what they
hid, such as notes that nobody else was to see.

A catalog with a layer for each language becomes the French one by `4817 LayerName="DE|IT" RegularExpression=true`, `4818` and
`"Remove selection"`. `4362 LayerName="FR" RestrictToName=true OnlySelectedLayers=false ChangeLayersPalette=false` comes before
`"Select all"` and `4826`, which else takes out the French texts, too, where their layer is hidden. Take single pages out of such
a file by `"Remove pages"` or `qpdf IN.pdf --pages . 1-16 -- OUT.pdf`. What `pdftk cat` and `qpdf --empty` take out has lost the
list of its layers: no action finds them, and all languages print.

`GOVSelectLayersByProcessingStep` finds the technical layers of packaging, whatever their names are. Its `Group` is structural
(0), dimensions (1), braille (2), legend (3), positions (4), white (5) or varnish (6). Structural layers and positions have a
`Type`, such as cutting (0), creasing (3), gluing (10) and barcode (22); the others need `SelectType=false`. So the white ink
is taken out by `4825 Group=5 SelectType=false`, then `4818`, then `"Remove selection"`.

`GOVChangeLayering` moves the selected objects forward (0), backward (1), to the front (2) or to the back (3). White ink belongs
in front and set to overprint: at the back, whatever knocks out on it takes it off its plate.

`GOVSelectSpotColor` misses areas that a pattern fills, such as swatches of Illustrator, whose color stands in the pattern:
`2006 SelectAll=false ColorName="Gold"`, then `4747`, then `"OR"` select these, too. `GOVChangeSpotColor` behind it converts all
spot colors of the selected objects, also the other one of a gradient or mixture. To convert one ink alone, let `"Select all"`
and `3191 OrigName="Gold" Type=1` come first, which leave only gradients between that ink and white to it. 3191 reports these
as unsupported, so that the run ends with 3 although they are converted.
Current design programs describe their spot colors in Lab. Without the `GOVChangeColorManagement` above before these actions,
bright colors get dull: PANTONE 2945 C becomes 61 30 0 39 in place of 98 68 0 7.

Other selectors find what stands in patterns, such as photos behind the words of a web page, but actions leave it as it is,
without a word, unless what the pattern paints is selected, too. So `"Select images"`, `4747`, `"OR"` and then
`GOVChangeConvertColor ConvertToType=520` make all pictures gray. `GOVChangeColorUI` keeps hatched and tiled areas, and paints
what stands in their pattern: lines get the `StrokeColor`, and pictures stay.

`"Remove selection"` leaves forms that hold something, also when they are selected, as transparent groups are by `3143`.
`4769 SelectAction=0` and `1216` before it take out what they hold, which can be the whole page of a browser.

The `AnnotationTypes` of `GOVSelectAnnotation` are the sum of notes (1), links (2), free texts (16), stamps (32), lines (64),
rectangles (128), ellipses (256), struck out (512), highlighted (1024) and underlined text (2048), drawings (4096), attached
files (8192), wavy lines (65536), fields (262144), polygons (524288), polylines (1048576) and carets (2097152). So this list
prints the stamps of a proof with its pages, and takes out all other comments, also black bars; links, fields and files stay:

    2062 AnnotationTypes=32
    4821
    2062 AnnotationTypes=3743697
    2065

`2079` reports annotations only with `ReportAnnotation=true`, and else finds none behind such a selector. It also reports what
lies in the masks of things that fade out, which never prints: behind `2104` it may still find RGB on a page of a browser whose
colors are all converted. The item `ColorRGB` of a profile passes over masks.

And this one puts all comments on paper, also those that are only for the screen, as far as pages show them: the texts of notes
don't come along:

    2062 AnnotationTypes=3743729
    3181
    4821

`GOVSelectByColorSpace` takes text and line art only where fill and stroke are both so, which misses what has but one of them:
`CheckTextStroke=false` goes by the fill alone, and `CheckTextFill=false` by the stroke.

`GOVSelectOverlapping` takes two selections, and selects what of the first overlaps something of the second: text on pictures by
`"Select text segments"`, `"Select images"` and `4307`. It goes by boxes, so a frame overlaps all that lies within it.

`GOVSelectLineWidth` goes by the outline of an area that a pattern fills, not by the lines of the pattern, so that hatches may
stay thin with `GOVChangeLineWidth` behind it. The item `LineArtLineWeight` of a profile makes them wider, too.

The `Brightness` and `Contrast` of `GOVChangeImageBrightnessContrast` are shares: 0.2 is 20%, and 20 leaves a picture white. The
`Amount` of `GOVChangeImageUnsharpMask` is in percent.

`GOVChangeImageResolution` also enlarges coarse images, unless `ThresholdEnabled=true` keeps it to those above `Threshold`. Bar
codes and QR codes stay sharp with `ResampleMethod=1`.

`GOVAddSimpleObject` writes stamps and page numbers, here in black ink at the lower left corner of the trim box. Such an object
prints on all pages, unless a selector before it names some:

    2058 Object=4 Text="Draft of %Date%, page %Page Number% of %Page Count%" Font="Liberation Sans" FontSize=8
      HasFillColor=true FillColor=0,0,0,1 HasStrokeColor=false Box=4 BoxRelative=1 ObjectRelative=1 BoxOffsetX=20 BoxOffsetY=10
    "Select all"
    3145 BlendCS=3

Behind a selector for texts or other objects it needs `"Select all"` before it: these are no pages, so it is added nowhere.
With `BoxOffsetY=-8` it stands outside, where the page is cut off. `%Page Number;offset=42%` calls the first page 43. A text may
also hold `%Current Document Name%`, `%Document Title%`, `%Time%` and `%User Name%`; names that are not known print as they are.
With `Foreground=false` it lies behind the page's content, where a white ground hides it: take that out before, as for white ink.

The `BoxSize` of `GOVAddBackground` is the area around the selected objects (0), or the media (1), crop (2), trim (3), bleed (4) or
art box (5).

`BoxRelative` and `ObjectRelative` are the middle (0), the lower left (1), upper left (2), lower right (3) or upper right corner
(4), or the middle of the left (5), upper (6), right (7) or lower edge (8). Offsets go right and up. So a book has its page
numbers outside by `2043 PageRange="1-" PageType=3` and a text with `BoxRelative=3 ObjectRelative=3 BoxOffsetX=-20`, then the
same with `PageType=2` and `BoxRelative=1 ObjectRelative=1 BoxOffsetX=20`.

`GOVChangePosition` moves objects that are there already. It puts their `Corner`, which has these numbers too, on `AbsoluteTo`,
but always measures that from the lower left corner of the `PageBox`: on a page 420 pt wide `Corner=3 AbsoluteTo=400,20` leaves
20 pt on the right, and -20 takes them off the page.

These lines write a word across each page, and make a proof in pictures that are too coarse to be printed. The `BlendSpace` of
`GOVChangeRenderPage` is gray (2), RGB (3) or CMYK (4). It knows no spot colors, so white ink, varnish and cut lines lose their
plates, as with `GOVChangeRenderSandwich`. Where inks overprint others, RGB and gray show what is printed, and by profiles the
whole page gets the colors of the press. `GOVChangeRenderSandwich` takes overprint off, so that white and gray cover what would
print through them, unless `RemoveOverprint=false BlendSpace=4` is there. The `GOVChangeColorManagement` above comes first;
without it, dark half-transparent panels turn pale in CMYK:

    2058 Object=4 Text="PROOF" Font="Liberation Sans Bold" FontSize=70 HasFillColor=true FillColor=0,1,1,0
      HasStrokeColor=false Box=4 BoxRelative=0 ObjectRelative=0
    2082
    2057 Angle=45
    2082
    3124 AlphaFill=0.3
    "Select all"
    4744 RenderPPI=100 BlendSpace=3

The font of a stamp is embedded whole, which adds 100 KB to a document, and up to 10 MB for Chinese or Japanese. Behind the
last stamp, `"Select all"` and `3196` keep only the letters that show, in all fonts, and embed those that are missing. `4336`
behind these takes out the whole fonts that files of Scribus still list beside their groups, often 1 MB.

`GOVSelectPages` has two IDs. 2043 takes the pages of its `PageRange`, with `PageType=2` the even and with `PageType=3` the odd
ones. `PageRange="1-"` holds all pages, and without a range it takes none. 1231 takes the first page, unless its
`SpecialPageType` says otherwise: 2 is the last page, 3 all pages or the `Even` or `Odd` ones, 4 a `PageRange`, and 5 all
pages when their number is as `Compare` asks: larger is 5 there and at least 6, odd 7, even 8 and no multiple of
`NumOfPagesMultiple` 9.

These lines take the letter on pages 4 to 6 out of a batch. The last one takes out earlier versions: a batch that was ever
written with `--certify` has them, and each letter would carry all others. The option `--pages` takes out nothing, but says
which pages a run looks at:

    2043 PageRange="4-6"
    "NOT"
    "Remove pages"
    "Select all"
    2101

A thesis for two machines is taken apart so, too, by the numbers of its pages with color. Find these by looking at them, since
selectors take gray pictures in RGB for color, for one.

`GOVChangePageBox` gives its box a rectangle (`Type=1`), makes it larger (`Type=2`, with `LeftResize` and its like), takes
over the box `PageBoxToType` (`Type=3`), or frames the selected objects (`Type=4`, with `LeftAround` and its like). The boxes
are media (1), crop (2), art (3), trim (4) and bleed (5).
A rectangle counts from the point 0,0 of the page, which the right half of a split page doesn't hold, so the fix fails there:
`2056` before it moves all pages to that point. `MirrorMargins=true` swaps left and right on even pages.
Its `TransformType` takes the content along, by the numbers that `OperationType` has from 1 to 6, and 8. So
`1047 RightNewPageBoxRect=595 TopNewPageBoxRect=842 TransformType=8` makes a flyer in A5 one in A4.
Frames around all objects (`1045 Type=4`) show again what somebody cropped off, unless `JustClipTheBox=true PageBoxToType=2`
is there.

The `MoveType` of `GOVChangeMovePageBox` puts the `AnchorPoint` of the `SourceBox` on that of the `TargetBox` (0), its lower left
corner on `NewOriginX` and `NewOriginY` (1), or moves it by `XTranslation` and `YTranslation` (2). The `NormalizeMethod` of
`GOVChangeNormalizePageRotateKey` makes the angle of turned pages part of them (0), stores also landscape pages upright (1), or
drops the angle, so that pages turn (2).

This list makes room for a bleed of 3 mm around the trim box that design programs give pages, or else around what shows. Where
nothing was drawn there, it stays white: the item `PageBleed` of a profile, run behind the list, draws out what it can. The last
line lets the crop box show the bleed, as many pages have one:

    "Select all"
    1044 Type=3 PageBoxToType=2
    3130
    3178 Purpose=779 SetMissingTrimBox=true
    1044 Type=2 LeftResize=8.5 RightResize=8.5 TopResize=8.5 BottomResize=8.5
    1048 Type=3 PageBoxToType=4
    1048 Type=2 LeftResize=8.5 RightResize=8.5 TopResize=8.5 BottomResize=8.5
    1045 Type=3 PageBoxToType=5

Pages with a `UserUnit`, such as long banners, measure these lengths in that unit. On pages that were turned, as many scans
are, `LeftResize` and its like mean the sides as they were before. `IgnoreUserUnit=false` goes by the page as it is shown,
which a binding margin needs.

`3178 Purpose=779 SetMissingTrimBox=true` gives a trim box to pages that lack one. `TrimBoxOffsetLeft=-8.5` and its like put
it 8.5 pt inside the page, as files with bleed need it; without the minus sign it would lie outside. A page with an art box
keeps that in its place, as PDF/X allows, and then gets no trim marks; `3130` before this line takes art boxes off.

Trim marks, registration marks and color bars stand outside the trim box. Where the sheet ends there, they are cut off, although
the report says that they were added. These lines make room for them first:

    "Select all"
    3178 Purpose=779 SetMissingTrimBox=true
    1044 Type=2 LeftResize=50 RightResize=50 TopResize=50 BottomResize=50
    3129
    3145 BlendCS=3
    4703
    4711
    4820 DistanceToPageBox=32

A color bar or names of inks that would lie in the bleed move out to its edge where the sheet has room.
`3129` takes off the crop box, which would hide the marks. So pages that somebody cropped show all again, also beneath the
marks, unless a profile gives them a slightly larger size first: the fix of its item `PageSize` hides what was cropped off.

`GOVSelectColorBars` takes rows and columns of 3 to 50 small squares beyond the trim box. Where that is the whole sheet, it
takes all of them, and `"Remove selection"` would then also remove those of a crossword: give such pages their trim box first.

The `Rect` of `GOVSelectInRegion` (`Use=2`) is measured from the lower left corner of the sheet. Its `Area` (`Use=3`) lies in the
middle, unless `AreaAnchor=1 ReferenceBoxAnchor=1` put it into that corner. Anchors have the numbers that `BoxRelative` has for
stamps, as the page is displayed, and `ReferenceBox=2` goes by what shows of cropped pages. So `2004 Use=3 Area=0,0,500,14
AreaAnchor=3 ReferenceBox=2 ReferenceBoxAnchor=3 Offset=-30,118` takes a line in the title blocks of plans, whatever their size.
Let `2079` report what that is before you remove it.

Its `HitType` selects what lies inside (0), inside or across the edge (1), outside (2), outside or across the edge (3), or covers
the region (4). So `2004 Use=3 Area=0,0,248,127 AreaAnchor=1 ReferenceBox=2 ReferenceBoxAnchor=1 Offset=52,587` and
`2079 ReportString="In the window"` report what lies in the window of an envelope, also white ground, which does no harm there.

`GOVChangeSplitPagesInHalf` leaves all content on both halves, and each shows its part: what stands on the other half, such as
another customer's letter, stays in the file, also when that page is removed. `2004 PageBox=2 HitType=2` and then
`"Remove selection"` behind it take out what a page does not show, and `"Select all"` and `4725 UsePageBox=true PageBox=2` the
other half of a scan. Scans that copiers write in layers, with masks, stay whole, and the report says so: for these,
`4744 RenderPPI=300 BlendSpace=3` in the place of `4725` makes plain pictures of what the pages show. Do so before content is
fitted to the page, or each half shows the whole sheet in small. A form field across the cut belongs to one half, so that what
was filled in may be out of sight: `4806` before it makes fields part of the page. A page whose crop box shows only one half of
what is cut, the `PageBoxType`, stays one page. Pictures with masks also stay whole where only their clip hides a part, which
the report leaves out.

No action puts several pages on one sheet. This list makes pages of all sizes ready for a program that does, or for binding:
upright A4, with 12 mm more on the inner side, and blank pages up to a multiple of four:

    "Select all"
    1045 Type=2 JustClipTheBox=true PageBoxToType=4
    1044 Type=2 LeftResize=9 RightResize=9 TopResize=9 BottomResize=9
    3130
    3131
    3132
    2004 PageBox=2 HitType=2
    "Remove selection"
    "Select all"
    3165 ReferenceBox=2 WantedOrientation=567
    4303 TargetPageWidth=561.276 TargetPageheight=841.89 ScaleHint=1
    1044 Type=3 PageBoxToType=2
    3129
    2043 PageRange="1-" PageType=3
    1044 Type=2 LeftResize=34 IgnoreUserUnit=false
    2043 PageRange="1-" PageType=2
    1044 Type=2 RightResize=34 IgnoreUserUnit=false
    "Select all"
    3114 CompareOperator=2 NumOfPages=4

The `WantedOrientation` is upright (567), landscape (568) or that of most pages (569). By its `ScaleHint`, `4303` keeps the
proportions of the page, which may then be smaller than the given size (0), or gives it this size with the content in the
middle (1) or stretched (2). The `CompareOperator` of `GOVAddPages` asks for at least `NumOfPages` (1), a multiple of it (2), or
an odd (3) or even number of pages (4).
)";

constexpr const char* kItemsHead = R"(# Profile items

Made by `tools/make-profile --update-docs`; do not edit. `tools/make-profile IN.txt OUT.lpp` makes a profile of:

    profile "Booklet"                # then, at will: description "…", author "…", company "…"
    item General ApplyFixes=false    # every profile has this item, and that of colour management
    item FontNotEmbedded error       # an item or its ID; warning (the default), error or signoff
    item NumberOfPages Condition=noMultiple
      Pages=$PagesOnSheet            # a line that begins with a parameter continues the one before it

What is not named keeps the default that stands below, after the parameter's name and before its stored tag. `$Name`
takes the value from a variable. Lengths are points. An ICC profile is the name of a file beside the text, or in the
library's folder `ICC`. Some parameters need a switch beside them, as `LeftMargin` needs `Margins`: `make-profile` tells
which ones change nothing, and which items can find nothing. The item of a standard has its default fixes, unless `fix`
lines follow it: then it has just those, each with its name and parameters. Items run in an order of their own, all fixes
before all checks.

Among the methods of `ImagesResolution`, only `subsampling` keeps the tones of one-bit pictures that are dithered: with the
others, light tones turn white and dark ones black. It also keeps the edges of bar codes and QR codes sharp, to which the
others give a gray rim that scanners may not read. The resolutions that are there by default suit photos. For one-bit pictures
name others, such as `Resolution=1200 NewResolution=1200`: scanned text of 300 ppi prints with jagged edges.

`LineArtLineWeight` looks at lines that are drawn, not at bars that are filled. Word and other programs make the borders of
tables of such bars. An action list of `4760 ThinObjectType=1 RefVisualWidth=0.25` and `2079 ReportString="Thin bar"`, run
beside the profile, reports those that are thinner than 0.25 pt.

The `ImageColor` of `ColorWrongTint` is for gradients, too, also without `WithImages`. Those in the inks of the set stay as they
are, but one in RGB or other inks turns black where it is `black`, also when it looks like a spot color of the set.
Images turn also when they are in other inks of the set, such as duotones. Without `WithImages` all images stay.
In a spot color, images and gradients stay as light as they were, and what is darker than the full ink becomes solid: a light
ink such as gold takes most of a photo's drawing away.
)";

std::string Row(std::vector<std::string> cells) {
  for (std::string& cell : cells) {
    for (std::size_t at = 0; (at = cell.find_first_of("|\n", at)) != std::string::npos; at += 2) {
      cell.replace(at, 1, cell[at] == '|' ? "\\|" : "\\n");
    }
  }
  return "| " + JoinWords(cells, " | ") + " |\n";
}

std::string Heading(const std::string& title, const std::string& what) {
  return "\n## " + title + "\n\n" + Row({"ID", what, "name", "parameters"}) + "|---|---|---|---|\n";
}

std::string ActionRow(const GOVisitorBase& visitor) {
  std::map<std::string, std::optional<std::string>> sorted;
  for (const auto& parameter : visitor.GetParameters())
    sorted[parameter.key.ToStdString()] = ShowValue(parameter.value);
  std::vector<std::string> parameters;
  for (const auto& [key, value] : sorted) parameters.push_back('`' + key + (value ? '=' + *value : "") + '`');
  return Row({std::to_string(visitor.GetVisitorID()), GetPlainClassName(typeid(visitor)), visitor.GetName().ToUTF8(),
              JoinWords(parameters, " ")});
}

std::string SelectorNumberRows() {
  std::string rows = "\n" + Row({"parameter", "of", "its numbers"}) + "|---|---|---|\n";
  for (const SelectorNumber& row : GetSelectorNumbers()) {
    std::string keys = '`' + std::string(row.keys) + '`';
    for (std::size_t at = 0; (at = keys.find(' ', at)) != std::string::npos; at += 3) keys.replace(at, 1, "` `");
    rows += Row({keys, row.selector == 0 ? "other selectors" : std::to_string(row.selector), row.Show()});
  }
  return rows;
}

// Of parameters whose names don't tell it.
std::string GetMeaning(const std::string& item, const std::string& name) {
  if (item == "InkCoverage" && name == "WithArea") return "whether images count, too, where objects are measured";
  if (item == "PageSafeTypeZone" && name == "Margins") return "whether the four margins count";
  if (item == "PageSafeTypeZone" && name == "OnlyText") return "else pictures that bleed are reported, too";
  if (item == "ColorWrongTint" && name == "Colors")
    return "four inks in percent, and the name of a spot color, as in \"100 0 0 0; 0 20 60 20 Gold\"";
  if (item == "ColorNoOfSeparations" && name == "Names") return "spot colors, with commas between them";
  if (item == "PageSizeFitToColumns" && name == "Fix")
    return "scales the page down to whole columns: where 1 mm lacks of two, one is left. Content keeps its "
           "proportions, "
           "which leaves white above and below it";
  if (item == "PageSizeFitToRows" && name == "Fix")
    return "scales the page down to whole rows: where 1 mm lacks of two, one is left. Content keeps its proportions, "
           "which "
           "leaves white beside it";
  if (item == "PageBleed" && name.starts_with("Close")) return "only objects that come closer to this trim edge count";
  if (item == "PageBleed" && name.starts_with("Bleed") && name != "BleedLimit")
    return "how far beyond this trim edge they must reach";
  return "";
}

std::string ItemRow(const GpetProfileItem& item) {
  std::vector<std::string> parameters;
  for (const GpetParam* param : item.GetParams()) {
    if (std::string_view(param->GetName()).starts_with("EditorFlag")) continue;  // stored, but nothing acts on them
    std::vector<std::string> words;
    for (const auto& name : param->GetValueNames()) words.push_back(name.first);
    if (param->IsICCProfile()) words.push_back("an ICC profile");
    if (const std::string meaning = GetMeaning(GetItemWord(item), param->GetName()); !meaning.empty())
      words.push_back(meaning);
    parameters.push_back('`' + std::string(param->GetName()) + '=' + ShowItemParameter(item, *param) + "` (" +
                         std::to_string(param->GetTag()) + (words.empty() ? "" : ": " + JoinWords(words, ", ")) + ')');
  }
  const std::string description = item.GetDescription().ToUTF8();
  return Row({std::to_string(item.GetItemID()), GetItemWord(item),
              item.GetName().ToUTF8() + (description.empty() ? "" : ". " + description),
              JoinWords(parameters, "<br>")});
}

}  // namespace

std::string MakeActionReference() {
  using enum GOVFamily;
  const std::pair<GOVFamily, const char*> kFamilies[] = {
      {kSelect, "Selectors"}, {kCheck, "Checks"},   {kChange, "Fixes"},      {kAdd, "Additions"},
      {kRemove, "Removals"},  {kInform, "Informs"}, {kSettings, "Settings"}, {kGroup, "Groups"}};
  std::string text = kActionsHead;
  for (const auto& [family, title] : kFamilies) {
    std::string rows;
    for (const auto& visitor : GOVisitorRegistry::GetPrototypes()) {
      if (visitor->GetVisitorFamily() == family && visitor->GetVisitorID() != GOVisitorBase::kNoID)
        rows += ActionRow(*visitor);
    }
    if (!rows.empty()) text += Heading(title, "class") + rows;
    if (family == kSelect) text += SelectorNumberRows();
  }
  return text;
}

std::string MakeItemReference() {
  constexpr const char* kTitles[] = {"Standards",    "Document",    "Pages",         "Colours",  "Rendering",
                                     "Transparency", "Fonts",       "Text",          "Line art", "Images",
                                     "Layers",       "Annotations", "Other objects", "",         "Colour management",
                                     "General"};
  std::string text = kItemsHead;
  for (std::int32_t category = kGmStandards; category < kGmNoCategory; ++category) {
    GpetItemList items;
    GpetCreateCategoryItems(category, items);
    if (!items.IsEmpty()) text += Heading(kTitles[category - kGmStandards], "item");
    for (const auto& item : items) text += ItemRow(*item);
  }
  std::string rows;
  for (std::int32_t id = 0; id < kGpetFixCount; ++id) {
    const auto fix = GpetCreateStandardsFixItem(id, static_cast<std::int32_t>(GpetPDFXVariant::k4), true);
    if (fix) rows += ItemRow(*fix);
  }
  return rows.empty() ? text : text + Heading("Fixes of the standards, with their defaults for PDF/X-4", "fix") + rows;
}
