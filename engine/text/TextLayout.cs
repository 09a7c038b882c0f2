using System.Buffers;
using System.Globalization;
using System.Runtime.InteropServices;
using System.Text;

namespace Engine.Text;

/// <summary>How a text is set. Sizes are units of the canvas.</summary>
public readonly record struct TextStyle(float Size, float LineHeight, bool Bold = false);

/// <summary>A letter, or a small picture, in its line.</summary>
public struct TextGlyph
{
    /// <summary>The distance from the start of the line.</summary>
    public float X;
    public float Advance;
    public float Size;

    /// <summary>The number of an inline picture; -1 for a letter.</summary>
    public int Sprite;

    /// <summary>0xRRGGBBAA of the tag around it; 0 without one.</summary>
    public uint Colour;

    /// <summary>The glyph's place in the text that was read.</summary>
    public int Index;

    /// <summary>Whether the glyph only ends its line.</summary>
    internal readonly bool IsBreak => Rune.Value == '\n';

    /// <summary>Whether no line may begin with it.</summary>
    internal bool IsJoined;

    /// <summary>Whether the glyph is as wide as it is high, like the Chinese ones.</summary>
    internal readonly bool IsWide => TextLayout.IsWide(Rune);

    internal ushort Glyph;
    internal byte Face;
    internal Rune Rune;
}

/// <summary>A line of glyphs. <see cref="Size"/> is the size of its largest one.</summary>
public readonly record struct TextLine(int First, int Count, float Width, float Top, float Height, float Size);

/// <summary>
/// Breaks a text into lines and places its letters. Chinese breaks between any two letters but never before a closing mark or after
/// an opening one; Latin words and numbers stay whole. Rich texts may hold the tags &lt;color=name|#hex&gt;, &lt;size=n&gt;,
/// &lt;sprite=n&gt; and &lt;nobr&gt; around a name that stays in one line; what is none of them stays visible.
/// </summary>
public sealed class TextLayout
{
    /// <summary>The height of a line for texts whose style names none, as a part of the font size.</summary>
    private const float UsualLineHeight = 1.5f;

    /// <summary>Texts of players reach rich texts too; no tag may ask for more.</summary>
    private const float LargestSize = 200;

    /// <summary>A text that measured itself fits into the width that it measured.</summary>
    private const float Tolerance = 0.01f;

    private const int NoSprite = -1, Nowhere = int.MaxValue;

    private static readonly SearchValues<char> NeverFirst = SearchValues.Create("，。、；：！？）》〉」』】”’％…—～·／/,.;:!?)]}%");
    private static readonly SearchValues<char> NeverLast = SearchValues.Create("（《〈「『【“‘￥¥$／/([{");

    /// <summary>The colours that texts may name, as 0xRRGGBBAA. The style file fills them.</summary>
    public static Dictionary<string, uint> NamedColours { get; } = new(StringComparer.Ordinal);

    private readonly List<TextGlyph> _glyphs = [];
    private readonly List<TextLine> _lines = [];
    private readonly List<uint> _colours = [];
    private readonly List<float> _sizes = [];

    /// <summary>The first glyph of the name that is being read and stays in one line, or <see cref="Nowhere"/>.</summary>
    private int _name;

    /// <summary>The width of the inline picture of a number, as a part of the font size.</summary>
    public Func<int, float>? SpriteWidth { get; set; }

    public ReadOnlySpan<TextGlyph> Glyphs => CollectionsMarshal.AsSpan(_glyphs);

    public ReadOnlySpan<TextLine> Lines => CollectionsMarshal.AsSpan(_lines);

    public float Width { get; private set; }

    public float Height { get; private set; }

    /// <summary>Whether letters were left out to keep within the lines.</summary>
    public bool IsCut { get; private set; }

    /// <summary>Breaks the text into lines of this width (0: one line). After the most lines (0: any number) it ends in "…".</summary>
    public void Arrange(string text, in TextStyle style, float width = 0, int mostLines = 0, bool rich = false)
    {
        _glyphs.Clear();
        _lines.Clear();
        IsCut = false;
        Read(text, style, rich);
        Break(style, width > 0 ? width + Tolerance : float.PositiveInfinity, mostLines);

        Width = 0;
        foreach (var line in _lines)
            Width = MathF.Max(Width, line.Width);
        Height = _lines[^1].Top + _lines[^1].Height;
    }

    /// <summary>Where a caret before this place of the text stands.</summary>
    public (int Line, float X) CaretAt(int index)
    {
        for (var number = _lines.Count - 1; number >= 0; number--)
        {
            var line = _lines[number];
            if (number > 0 && (line.Count == 0 ? EndOfText : _glyphs[line.First].Index) > index)
                continue;
            foreach (var glyph in Glyphs.Slice(line.First, line.Count))
            {
                if (glyph.Index >= index)
                    return (number, glyph.X);
            }
            return (number, End(line));
        }
        return default;
    }

    /// <summary>The place in the text that is nearest to this point of a line.</summary>
    public int IndexAt(int lineNumber, float x)
    {
        var line = _lines[Math.Clamp(lineNumber, 0, _lines.Count - 1)];
        foreach (var glyph in Glyphs.Slice(line.First, line.Count))
        {
            if (glyph.IsBreak || x < glyph.X + glyph.Advance / 2)
                return glyph.Index;
        }
        var next = line.First + line.Count;
        return next < _glyphs.Count ? _glyphs[next].Index : EndOfText;
    }

    private int EndOfText { get; set; }

    private float End(TextLine line)
    {
        if (line.Count == 0)
            return 0;
        var last = _glyphs[line.First + line.Count - 1];
        return last.X + last.Advance;
    }

    private void Read(string text, in TextStyle style, bool rich)
    {
        _colours.Clear();
        _sizes.Clear();
        Join(Nowhere);
        EndOfText = text.Length;
        for (var i = 0; i < text.Length;)
        {
            if (rich && text[i] == '<' && ReadTag(text.AsSpan(i), i, style) is var length and > 0)
            {
                i += length;
                continue;
            }
            if (Rune.DecodeFromUtf16(text.AsSpan(i), out var rune, out var taken) != OperationStatus.Done)
                rune = Rune.ReplacementChar;
            if (rune.Value == '\n' || !IsInvisible(rune))
                Add(rune, i, style);
            i += taken;
        }
    }

    private static bool IsInvisible(Rune rune) => Rune.GetUnicodeCategory(rune) is UnicodeCategory.Control or UnicodeCategory.Format;

    private void Add(Rune rune, int index, in TextStyle style)
    {
        var size = _sizes.Count > 0 ? _sizes[^1] : style.Size;
        var glyph = new TextGlyph
        {
            Size = size,
            Index = index,
            Rune = rune,
            Sprite = NoSprite,
            Colour = _colours.Count > 0 ? _colours[^1] : 0,
            IsJoined = _glyphs.Count > _name,
        };
        if (rune.Value != '\n')
        {
            var letter = Typefaces.Find(rune, style.Bold);
            glyph.Face = letter.Face;
            glyph.Glyph = letter.Glyph;
            glyph.Advance = letter.Advance * size;
        }
        _glyphs.Add(glyph);
    }

    /// <summary>The length of the tag that the text begins with; 0 where it is none.</summary>
    private int ReadTag(ReadOnlySpan<char> text, int index, in TextStyle style)
    {
        var end = text.IndexOf('>');
        if (end < 0)
            return 0;
        var tag = text[1..end];
        var isKnown = tag switch
        {
            "/color" => Close(_colours),
            "/size" => Close(_sizes),
            "nobr" => Join(_glyphs.Count),
            "/nobr" => Join(Nowhere),
            _ when tag.StartsWith("color=") => OpenColour(tag[6..]),
            _ when tag.StartsWith("size=") => OpenSize(tag[5..]),
            _ when tag.StartsWith("sprite=") => AddSprite(tag[7..], index, style),
            _ => false,
        };
        return isKnown ? end + 1 : 0;
    }

    private bool Join(int first)
    {
        _name = first;
        return true;
    }

    private static bool Close<T>(List<T> open)
    {
        if (open.Count == 0)
            return false;
        open.RemoveAt(open.Count - 1);
        return true;
    }

    private bool OpenColour(ReadOnlySpan<char> value)
    {
        if (!NamedColours.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(value, out var colour) && !TryReadHex(value, out colour))
            return false;
        _colours.Add(colour);
        return true;
    }

    private static bool TryReadHex(ReadOnlySpan<char> value, out uint colour)
    {
        colour = 0;
        if (value.Length is not (7 or 9) || value[0] != '#'
            || !uint.TryParse(value[1..], NumberStyles.AllowHexSpecifier, null, out colour))
            return false;
        if (value.Length == 7)
            colour = colour << 8 | 0xFF;
        return true;
    }

    private bool OpenSize(ReadOnlySpan<char> value)
    {
        if (!float.TryParse(value, NumberStyles.AllowDecimalPoint, CultureInfo.InvariantCulture, out var size) || size <= 0)
            return false;
        _sizes.Add(MathF.Min(size, LargestSize));
        return true;
    }

    private bool AddSprite(ReadOnlySpan<char> value, int index, in TextStyle style)
    {
        if (!int.TryParse(value, NumberStyles.None, CultureInfo.InvariantCulture, out var number))
            return false;
        var size = _sizes.Count > 0 ? _sizes[^1] : style.Size;
        var advance = size * (SpriteWidth?.Invoke(number) ?? 1);
        _glyphs.Add(new() { Size = size, Advance = advance, Index = index, Rune = Rune.ReplacementChar, Sprite = number });
        return true;
    }

    private void Break(in TextStyle style, float width, int mostLines)
    {
        var first = 0;
        var top = 0f;
        do
        {
            var next = FindEnd(first, width, out var end);
            var isLast = mostLines > 0 && _lines.Count == mostLines - 1;
            if (isLast && next < _glyphs.Count)
                end = next = Cut(first, style, width);
            var line = Place(first, end, next, top, style);
            _lines.Add(line);
            top += line.Height;
            first = next;
        }
        while (_lines.Count != mostLines && (first < _glyphs.Count || EndsInBreak(_lines[^1])));
    }

    /// <summary>After a line break at the end of the text stands one more line, which is empty.</summary>
    private bool EndsInBreak(TextLine line) => line.Count > 0 && _glyphs[line.First + line.Count - 1].IsBreak;

    /// <summary>Where the next line begins; the end leaves out the spaces between the two.</summary>
    private int FindEnd(int first, float width, out int end)
    {
        var pen = 0f;
        var lastBreak = first;
        for (var i = first; i < _glyphs.Count; i++)
        {
            var glyph = _glyphs[i];
            if (glyph.IsBreak)
                return (end = i) + 1;
            // A picture stays with what it stands for.
            if (i > first && !glyph.IsJoined && _glyphs[i - 1].Sprite == NoSprite && CanBreak(_glyphs[i - 1].Rune, glyph.Rune))
                lastBreak = i;
            pen += glyph.Advance;
            if (pen <= width || glyph.Rune.Value == ' ' || i == first)
                continue;
            var next = lastBreak > first ? lastBreak : i;
            for (end = next; end > first && _glyphs[end - 1].Rune.Value == ' '; end--) { }
            return next;
        }
        return end = _glyphs.Count;
    }

    private static bool CanBreak(Rune before, Rune after)
    {
        if (after.Value == ' ')
            return false;
        if (before.Value == ' ')
            return true;
        return (IsWide(before) || IsWide(after)) && !Contains(NeverFirst, after) && !Contains(NeverLast, before);
    }

    private static bool Contains(SearchValues<char> marks, Rune rune) => rune.IsBmp && marks.Contains((char)rune.Value);

    internal static bool IsWide(Rune rune) => rune.Value >= 0x2E80;

    /// <summary>Ends the last line in "…" and drops what comes after.</summary>
    private int Cut(int first, in TextStyle style, float width)
    {
        var dots = Typefaces.Find(new('…'), style.Bold);
        var pen = dots.Advance * style.Size;
        var last = first;
        while (last < _glyphs.Count && !_glyphs[last].IsBreak && pen + _glyphs[last].Advance <= width)
            pen += _glyphs[last++].Advance;
        var index = last < _glyphs.Count ? _glyphs[last].Index : EndOfText;
        _glyphs.RemoveRange(last, _glyphs.Count - last);
        _sizes.Clear();
        _colours.Clear();
        Add(new('…'), index, style);
        IsCut = true;
        return _glyphs.Count;
    }

    private TextLine Place(int first, int end, int next, float top, in TextStyle style)
    {
        float pen = 0, width = 0, size = style.Size;
        var glyphs = CollectionsMarshal.AsSpan(_glyphs);
        for (var i = first; i < next; i++)
        {
            glyphs[i].X = pen;
            pen += glyphs[i].Advance;
            if (i < end)
                width = pen;
            size = MathF.Max(size, glyphs[i].Size);
        }
        var height = (style.LineHeight > 0 ? style.LineHeight : MathF.Round(style.Size * UsualLineHeight)) * size / style.Size;
        return new(first, next - first, width, top, height, size);
    }
}
