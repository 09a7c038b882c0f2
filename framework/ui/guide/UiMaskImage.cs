using Engine.Canvas;
using Engine.Drawing;
using Engine.Objects;

namespace Framework.Ui;

/// <summary>Darkens its area but for a hole, and decides which touches reach what lies under it.</summary>
public sealed class UiMaskImage : Graphic
{
    private const float SmallestHole = 1;

    private Rect m_InnerRect;
    private float m_Shape;
    private bool _bVisible = true;

    /// <summary>The shapes of the hole. The lower left corner of each is drawn all around it.</summary>
    public Sprite[] Textures = [];

    /// <summary>The hole, in the mask's own space.</summary>
    public Rect InnerRect
    {
        get => m_InnerRect;
        set
        {
            if (value == m_InnerRect)
                return;
            m_InnerRect = value;
            SetVerticesDirty();
        }
    }

    /// <summary>Which of the textures draws the hole, from 0 for the first to 1 for the last.</summary>
    public float Shape
    {
        get => m_Shape;
        set
        {
            m_Shape = float.IsNaN(value) ? 1 : Math.Clamp(value, 0, 1);
            SetMaterialDirty();
        }
    }

    /// <summary>While off, the mask can't be seen, but still takes touches.</summary>
    public bool Visible
    {
        get => _bVisible;
        set
        {
            if (value == _bVisible)
                return;
            _bVisible = value;
            SetVerticesDirty();
        }
    }

    public ClickableAreaType ClickableArea { get; set; }

    /// <summary>Whether any touch can pass yet.</summary>
    public bool Clickable { get; set; }

    public override Texture? MainTexture => Textures.Length > 0 ? Textures[(int)(m_Shape * (Textures.Length - 1))].Texture : WhiteTexture;

    public override bool IsHit(float2 screenPoint)
    {
        if (!IsActiveAndEnabled)
            return false;
        if (!Clickable)
            return true;
        return ClickableArea switch
        {
            ClickableAreaType.None => true,
            ClickableAreaType.Any => false,
            var area => m_InnerRect.Contains(ScreenSpace.ToLocal(RectTransform, screenPoint)) == (area == ClickableAreaType.ExceptMask),
        };
    }

    protected override void Fill(CanvasMesh mesh)
    {
        var area = PixelAdjustedRect;
        var colour = _bVisible ? Colour : default;
        var size = new float2(MathF.Min(m_InnerRect.Width, area.Width), MathF.Min(m_InnerRect.Height, area.Height));
        if (size.X < SmallestHole || size.Y < SmallestHole)
        {
            mesh.AddQuad(area, default, colour, colour);
            return;
        }
        // The hole may slide out of the area, but stays at its edge.
        var corner = float2.Clamp(m_InnerRect.Min, area.Min - size, area.Max);
        var (low, high) = (float2.Min(area.Min, corner), float2.Max(area.Max, corner + size));
        AddBand(low.X, low.Y, high.X, corner.Y);
        AddBand(low.X, corner.Y + size.Y, high.X, high.Y);
        AddBand(low.X, corner.Y, corner.X, corner.Y + size.Y);
        AddBand(corner.X + size.X, corner.Y, high.X, corner.Y + size.Y);
        mesh.AddQuad(new(corner.X, corner.Y, size.X, size.Y), new(0, 0, 1, 1), colour, colour);

        void AddBand(float left, float lower, float right, float upper) =>
            mesh.AddQuad(new(left, lower, right - left, upper - lower), default, colour, colour);
    }
}
