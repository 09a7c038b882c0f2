/*
 * Draws the caret over a label's text, together with the selected or composed range. Show copies
 * the label's placement, so both share one space, and stores the state; only a changed state marks
 * the mesh dirty. Fill later turns that state into one box per line that has marked glyphs, then
 * adds the caret last, on top.
 */
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>The caret of a text field, with the ground of what is selected or a line under what is being composed.</summary>
internal sealed class CaretMarks : Graphic
{
    private const float LineThickness = 2;

    [NonSerialized]
    private (InputField? Field, Label? Label, string Text, int Caret, int From, int To, bool IsComposing) _shown;

    /// <summary>Marks the caret, or what is selected, in a label's text.</summary>
    public void Show(InputField field, Label label, int caret, int from, int to, bool isComposing)
    {
        var text = label.RectTransform;
        RectTransform.AnchorMin = text.AnchorMin;
        RectTransform.AnchorMax = text.AnchorMax;
        RectTransform.Pivot = text.Pivot;
        (RectTransform.AnchoredPosition, RectTransform.SizeDelta) = (text.AnchoredPosition, text.SizeDelta);
        // The text is compared too, though Fill skips it: an edit can move glyphs while caret and
        // range stay the same.
        var shown = (field, label, label.Text, caret, from, to, isComposing);
        if (shown == _shown)
            return;
        _shown = shown;
        SetVerticesDirty();
    }

    protected override void Fill(CanvasMesh mesh)
    {
        if (_shown is not ({ } field, { } label, _, var caret, var from, var to, var isComposing))
            return;
        foreach (var line in label.Layout.Lines)
        {
            var (left, right) = (float.MaxValue, float.MinValue);
            foreach (var glyph in label.Layout.Glyphs.Slice(line.First, line.Count))
            {
                // The range is half open: from 2 to 5 marks indices 2, 3 and 4, and equal ends
                // mark nothing.
                if (glyph.Index >= from && glyph.Index < to)
                {
                    left = MathF.Min(left, glyph.X);
                    right = MathF.Max(right, glyph.X + glyph.Advance);
                }
            }
            // Without a marked glyph the extremes remain, left above right, and the line gets no
            // box.
            if (left >= right)
                continue;
            var start = label.CaretAt(label.Layout.Glyphs[line.First].Index);
            var area = new Rect(start.X + left, start.Y, right - left, isComposing ? LineThickness : start.Height);
            Add(mesh, area, isComposing ? field.CaretColour : field.SelectionColour);
        }
        Add(mesh, label.CaretAt(caret), field.CaretColour);
    }

    private void Add(CanvasMesh mesh, Rect area, float4 colour)
    {
        // Rounds to whole pixels: at 2 pixels per unit, 1.6 units become 3 pixels, or 1.5 units.
        float Snap(float units) => MathF.Round(units * PixelsPerUnit) / PixelsPerUnit;
        var origin = PixelAdjustedRect.Min;
        area = new(origin.X + Snap(area.X - origin.X), origin.Y + Snap(area.Y - origin.Y), Snap(area.Width), Snap(area.Height));
        // FillMesh records the atlas generation before Fill, so marking dirty here lasts and
        // brings another try.
        if (!BoxSprite.Plain.Draw(mesh, area, PixelsPerUnit, colour))
            SetVerticesDirty();
    }
}
