#!/usr/bin/env python3
"""make-sample.py OUT: writes a flyer of two pages that looks fine and has one of each everyday defect.

Page 1: a font that is not embedded, white text that overprints, transparency, a spot colour.
Page 2: an RGB picture and a drawing of low resolution, a hairline, tiny text in four inks, too much ink, a note, and no
bleed or trim box.
"""
import math, struct, sys, zlib

FONTS = '/usr/share/fonts/truetype/liberation/'
WIDTH, HEIGHT, BLEED, MARGIN = 420, 595, 9, 36
NAVY, GOLD, BLACK, WHITE = '1 .75 .2 .45 k', '0 .3 .95 0 k', '0 0 0 1 k', '0 0 0 0 k'
objects = [b'', b'']  # the catalog and the page tree come last


def add(text, data=None):
    if data is not None:
        data = zlib.compress(data)
        text = f'<<{text}/Filter/FlateDecode/Length {len(data)}>>\nstream\n{data.decode("latin-1")}\nendstream'
    objects.append(text.encode('latin-1'))
    return f'{len(objects)} 0 R'


def embed_font(name):
    with open(FONTS + name + ('.ttf' if '-' in name else '-Regular.ttf'), 'rb') as file:
        data = file.read()
    read = lambda form, at: struct.unpack_from('>' + form, data, at)
    table = dict(read('4s4xI', 12 + 16 * i) for i in range(read('H', 4)[0]))
    scale = 1000 / read('H', table[b'head'] + 18)[0]
    maps = [read('HHI', table[b'cmap'] + 4 + 8 * i) for i in range(read('H', table[b'cmap'] + 2)[0])]
    cmap = table[b'cmap'] + next(at for platform, encoding, at in maps if (platform, encoding) == (3, 1))
    size = read('H', cmap + 6)[0]

    def width(code):
        at = next(at for at in range(cmap + 14, cmap + 14 + size, 2) if read('H', at)[0] >= code) + 2
        start, delta, offset = (read('H', at + n * size)[0] for n in (1, 2, 3))
        glyph = read('H', at + 3 * size + offset + 2 * (code - start))[0] if offset else code
        return round(read('H', table[b'hmtx'] + 4 * ((glyph + delta) & 0xFFFF))[0] * scale)

    box = ' '.join(str(round(n * scale)) for n in read('4h', table[b'head'] + 36))
    program = add(f'/Length1 {len(data)}', data)
    descriptor = add(f'<</Type/FontDescriptor/FontName/{name}/Flags 32/FontBBox[{box}]/ItalicAngle 0/Ascent 905'
                     f'/Descent -212/CapHeight 729/StemV 80/FontFile2 {program}>>')
    return add(f'<</Type/Font/Subtype/TrueType/BaseFont/{name}/Encoding/WinAnsiEncoding/FirstChar 32/LastChar 126'
               f'/Widths[{" ".join(str(width(code)) for code in range(32, 127))}]/FontDescriptor {descriptor}>>')


def picture(columns, rows):
    def pixel(x, y):
        if y < .62:
            if y > .54 - .09 * math.sin(5 * x + .4) + .03 * math.sin(17 * x) + .25 * x:
                return 40, 36, 70
            glow = math.exp(-((x - .68) ** 2 * 4 + (y - .5) ** 2) * 14)
            return (255, 240, 190) if glow > .85 else (70 + 280 * y + 60 * glow, 60 + 130 * y + 110 * glow, 130 - 50 * y)
        shine = math.exp(-(x - .68) ** 2 * 70) * (.6 + .4 * math.sin(90 * y + 9 * math.sin(23 * x)))
        return 90 - 70 * y + 190 * shine, 80 - 40 * y + 130 * shine, 130 - 40 * y
    data = bytes(min(255, int(n)) for y in range(rows) for x in range(columns) for n in pixel(x / columns, y / rows))
    return add(f'/Subtype/Image/Width {columns}/Height {rows}/ColorSpace/DeviceRGB/BitsPerComponent 8', data)


def anchor(size):
    def is_inked(x, y):
        ring, arms = abs(math.hypot(x, y - .7) - .18), abs(math.hypot(x, y + .1) - .72)
        stem, stock = abs(x) < .07 and -.8 < y < .55, abs(y - .3) < .06 and abs(x) < .36
        return ring < .07 or stem or stock or (arms < .08 and y < -.25)
    rows = [sum(128 >> x % 8 << 8 * (size // 8 - 1 - x // 8) for x in range(size)
                if not is_inked(2 * x / size - 1, 1 - 2 * y / size)) for y in range(size)]
    data = b''.join(row.to_bytes(size // 8, 'big') for row in rows)
    return add(f'/Subtype/Image/Width {size}/Height {size}/ImageMask true/BitsPerComponent 1', data)


def text(font, size, x, y, colour, *lines):
    shown = ' T* '.join(f'({line}) Tj' for line in lines)
    return f'BT {colour} /{font} {size} Tf {size * 1.35:g} TL {x} {y} Td {shown} ET'


def disc(x, y, r):
    k = r * .5523
    return (f'{x + r} {y} m {x + r} {y + k:g} {x + k:g} {y + r} {x} {y + r} c '
            f'{x - k:g} {y + r} {x - r} {y + k:g} {x - r} {y} c {x - r} {y - k:g} {x - k:g} {y - r} {x} {y - r} c '
            f'{x + k:g} {y - r} {x + r} {y - k:g} {x + r} {y} c f')


def wave(y, shift, colour):
    crests = ' '.join(f'{x + 40} {y + 22} {x + 80} {y - 22} {x + 120} {y} c' for x in range(-shift, WIDTH + 120, 120))
    return f'{colour} {-shift} {y} m {crests} {WIDTH + BLEED} {-BLEED} l {-BLEED} {-BLEED} l f'


def page(bleed, resources, *content, more=''):
    stream = add('', '\n'.join(content).encode())
    sheet = f'[{-bleed} {-bleed} {WIDTH + bleed} {HEIGHT + bleed}]'
    boxes = f'/BleedBox{sheet}/TrimBox[0 0 {WIDTH} {HEIGHT}]' if bleed else ''
    return add(f'<</Type/Page/Parent 2 0 R/MediaBox{sheet}{boxes}'
               f'/Resources<<{resources}>>/Contents {stream}{more}>>')


fonts = f'/Regular {embed_font("LiberationSans")}/Bold {embed_font("LiberationSans-Bold")}'
blend = '<</FunctionType 2/Domain[0 1]/N 1/C0[%s]/C1[%s]>>'
front = page(
    BLEED,
    f'/Font<<{fonts}/Motto<</Type/Font/Subtype/Type1/BaseFont/Times-Italic>>>>'
    '/ExtGState<</Glow<</ca .3>>/Over<</OP true/op true/OPM 1>>>>'
    f'/ColorSpace<</Lantern[/Separation/Lantern#20Orange/DeviceCMYK{blend % ("0 0 0 0", "0 .65 1 0")}]>>'
    '/Shading<</Sky<</ShadingType 2/ColorSpace/DeviceCMYK/Coords[0 150 0 520]/Extend[true true]'
    f'/Function{blend % (".1 .6 .45 0", "1 .75 .2 .45")}>>>>',
    f'{-BLEED} {-BLEED} {WIDTH + 2 * BLEED} {HEIGHT + 2 * BLEED} re W n /Sky sh',
    f'q /Glow gs {GOLD} {disc(290, 235, 105)} Q /Lantern cs 1 scn {disc(290, 235, 70)}',
    wave(200, 30, '.85 .45 .15 .1 k'), wave(165, 80, '.95 .6 .2 .25 k'), wave(128, 10, NAVY),
    text('Bold', 54, MARGIN, 490, WHITE, 'Harbour'), text('Bold', 54, MARGIN, 434, GOLD, 'Lights'),
    text('Motto', 17, MARGIN, 392, WHITE, 'Three nights of music by the water'),
    text('Bold', 20, MARGIN, 70, GOLD, '12 - 14 June'),
    'q /Over gs', text('Regular', 12, MARGIN, 48, WHITE, 'Old Customs Quay, from seven until late'), 'Q')

evenings = [('Friday', 'Brass on the pier', 'Four bands march in from the lighthouse.'),
            ('Saturday', 'The lantern parade', 'Sixty boats, and a choir on the last of them.'),
            ('Sunday', 'Strings at sunset', 'Bring a blanket. We bring the orchestra.')]
note = add('<</Type/Annot/Subtype/Text/Rect[380 556 400 576]/F 4/Contents(Is there a better copy of this picture?)>>')
back = page(
    0, f'/Font<<{fonts}>>/XObject<</Sunset {picture(420, 210)}/Anchor {anchor(40)}>>',
    f'q {WIDTH} 0 0 210 0 {HEIGHT - 210} cm /Sunset Do Q',
    text('Bold', 26, MARGIN, 338, NAVY, 'Programme'),
    f'0 0 0 1 K .05 w {MARGIN} 322 m {WIDTH - MARGIN} 322 l S',
    *(part for y, (day, title, line) in zip((288, 228, 168), evenings) for part in (
        text('Bold', 12, MARGIN, y, '0 .65 1 0 k', day), text('Bold', 14, 120, y, NAVY, title),
        text('Regular', 11, 120, y - 18, BLACK, line))),
    text('Regular', 4, MARGIN, 104, '.5 .4 .4 .8 k', 'The programme may change with wind and tide.'),
    f'1 1 1 1 k 0 0 {WIDTH} 90 re f',
    f'q {GOLD} 44 0 0 44 {WIDTH - MARGIN - 44} 24 cm /Anchor Do Q',
    text('Bold', 16, MARGIN, 52, GOLD, 'Admission is free'),
    text('Regular', 11, MARGIN, 33, WHITE, 'Ferries run every twenty minutes until midnight.'),
    more=f'/Annots[{note}]')

info = add('<</Title(Harbour Lights)/CreationDate(D:20240301120000Z)>>')
objects[:2] = b'<</Type/Catalog/Pages 2 0 R>>', f'<</Type/Pages/Count 2/Kids[{front} {back}]>>'.encode()
out, table = b'%PDF-1.4\n%\xE2\xE3\xCF\xD3\n', f'xref\n0 {len(objects) + 1}\n0000000000 65535 f \n'
for number, body in enumerate(objects, 1):
    table += f'{len(out):010} 00000 n \n'
    out += b'%d 0 obj\n%s\nendobj\n' % (number, body)
table += f'trailer\n<</Size {len(objects) + 1}/Root 1 0 R/Info {info}>>\nstartxref\n{len(out)}\n%%EOF\n'
with open(sys.argv[1], 'wb') as file:
    file.write(out + table.encode())
