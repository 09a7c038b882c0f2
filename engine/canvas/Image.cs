using Engine.Drawing;
using Engine.Machine;
using Engine.Objects;

namespace Engine.Canvas;

/// <summary>Which way an image appears as its fill grows from 0 to 1.</summary>
public enum FillDirection { Right, Up, Clockwise, CounterClockwise }

/// <summary>Shows a picture over its area, or its colour where it has none.</summary>
public class Image : Graphic
{
    /// <summary>Pixels per unit at which one pixel of a picture is one unit of the canvas.</summary>
    private const float UsualPixelsPerUnit = 100;

    private const float FadeSeconds = 0.15f;

    private Sprite? _sprite;
    private float _fillAmount = 1;

    [NonSerialized]
    private Transition _filling;

    [NonSerialized]
    private bool _isShown;

    private FillDirection _fillDirection;

    /// <summary>The picture before this one, while it fades out.</summary>
    [NonSerialized]
    private (Sprite? Sprite, double Seconds) _leaving;

    public Sprite? Sprite
    {
        get => _sprite;
        set
        {
            if (value == _sprite)
                return;
            _sprite = value;
            SetVerticesDirty();
        }
    }

    /// <summary>The part of the picture that is shown, from 0 to 1.</summary>
    public float FillAmount
    {
        get => _fillAmount;
        set
        {
            // A part of nothing is no number.
            value = float.IsNaN(value) ? 0 : Math.Clamp(value, 0, 1);
            if (value == _fillAmount)
                return;
            _filling = _isShown ? new(ShownFill, FillSeconds) : default;
            _fillAmount = value;
            SetVerticesDirty();
        }
    }

    /// <summary>How long the picture takes to grow or shrink to a new amount, once it has been seen.</summary>
    public float FillSeconds { get; set; }

    public FillDirection FillDirection
    {
        get => _fillDirection;
        set
        {
            _fillDirection = value;
            SetVerticesDirty();
        }
    }

    public override Texture? MainTexture => _sprite?.Texture ?? WhiteTexture;

    private float ShownFill => _filling.Towards(_fillAmount);

    internal override bool IsOpaque =>
        OwnMaterial is null && Colour.W >= 1 && ShownFill >= 1 && (_sprite ?? BoxSprite.Plain) is BoxSprite { IsOpaque: true };

    /// <summary>Makes the area as large as the picture.</summary>
    public void SetNativeSize()
    {
        if (_sprite == null)
            return;
        RectTransform.AnchorMax = RectTransform.AnchorMin;
        RectTransform.SizeDelta = _sprite.Rect.Size * (UsualPixelsPerUnit / _sprite.PixelsPerUnit);
    }

    /// <summary>Shows another picture over which the present one fades out.</summary>
    internal void FadeTo(Sprite sprite)
    {
        if (sprite != _sprite)
            _leaving = (_sprite, GameTime.Clock.Seconds);
        Sprite = sprite;
    }

    protected override void OnDisabled() => _isShown = false;

    protected override void Fill(CanvasMesh mesh)
    {
        _isShown = true;
        var fill = ShownFill;
        if (fill != _fillAmount)
            SetVerticesDirty();
        if (fill <= 0)
            return;
        if (!Add(mesh, _sprite ?? BoxSprite.Plain, PixelAdjustedRect, PixelsPerUnit, Colour))
            SetVerticesDirty();
        if (_leaving.Sprite != null)
            AddLeaving(mesh);
        if (fill < 1)
            mesh.Cut(PixelAdjustedRect, _fillDirection, fill, PixelsPerUnit);
    }

    private void AddLeaving(CanvasMesh mesh)
    {
        var part = (float)(GameTime.Clock.Seconds - _leaving.Seconds) / FadeSeconds;
        if (part is < 0 or >= 1 || Lifetime.IsMissing(_leaving.Sprite))
        {
            _leaving = default;
            return;
        }
        Add(mesh, _leaving.Sprite, PixelAdjustedRect, PixelsPerUnit, Colour with { W = Colour.W * (1 - part) });
        SetVerticesDirty();
    }

    /// <summary>Adds a picture over an area; false where a part of it is still to come.</summary>
    internal static bool Add(CanvasMesh mesh, Sprite sprite, Rect area, float pixelsPerUnit, float4 colour)
    {
        if (sprite is DrawnSprite drawn)
            return drawn.Draw(mesh, area, pixelsPerUnit, colour);
        mesh.SetTexture(sprite.Texture);
        var (part, border) = (sprite.IsCut ? Cut(sprite.Rect, area) : sprite.Rect, sprite.Border);
        var texture = new float2(sprite.Texture.Width, sprite.Texture.Height);
        if (border == default)
            mesh.AddQuad(area,
                new(part.X / texture.X, part.Y / texture.Y, part.Width / texture.X, part.Height / texture.Y), colour, colour);
        else
            AddSliced(mesh, sprite, area, colour);
        return true;
    }

    /// <summary>The middle of a picture, in the shape of the area.</summary>
    private static Rect Cut(Rect picture, Rect area)
    {
        if (area.Width <= 0 || area.Height <= 0)
            return picture;
        var size = area.Size * MathF.Min(picture.Width / area.Width, picture.Height / area.Height);
        return new(picture.X + (picture.Width - size.X) / 2, picture.Y + (picture.Height - size.Y) / 2, size.X, size.Y);
    }

    /// <summary>Adds a picture whose borders keep their size, while what is between them is stretched.</summary>
    private static void AddSliced(CanvasMesh mesh, Sprite sprite, Rect area, float4 colour)
    {
        var (part, border) = (sprite.Rect, sprite.Border);
        var texture = new float2(sprite.Texture.Width, sprite.Texture.Height);
        var unit = UsualPixelsPerUnit / sprite.PixelsPerUnit;
        // A box that is smaller than its borders shrinks them.
        var shrink = MathF.Min(1, MathF.Min(area.Width / ((border.X + border.Z) * unit), area.Height / ((border.Y + border.W) * unit)));
        var edge = border * (unit * shrink);
        Span<float> x = [area.X, area.X + edge.X, area.X + area.Width - edge.Z, area.X + area.Width];
        Span<float> y = [area.Y, area.Y + edge.Y, area.Y + area.Height - edge.W, area.Y + area.Height];
        Span<float> u = [part.X, part.X + border.X, part.X + part.Width - border.Z, part.X + part.Width];
        Span<float> v = [part.Y, part.Y + border.Y, part.Y + part.Height - border.W, part.Y + part.Height];
        for (var row = 0; row < 3; row++)
        {
            for (var column = 0; column < 3; column++)
            {
                mesh.AddQuad(
                    new(x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]),
                    new(u[column] / texture.X, v[row] / texture.Y,
                        (u[column + 1] - u[column]) / texture.X, (v[row + 1] - v[row]) / texture.Y),
                    colour, colour);
            }
        }
    }
}
