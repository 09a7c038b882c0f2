/*
 * Draws a sprite as a single textured square whose mesh is built lazily. The setters only store
 * their value and clear the mesh; the next Show finds it without vertices and has Paint build it
 * again. Show also hands the sprite's texture to the material, so a changed sprite needs both
 * steps.
 */
using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>A picture that stands in the world, on a model say. It faces -z, with its pivot at the place of its object.</summary>
public sealed class SpriteRenderer : Renderer
{
    [NonSerialized] private readonly Mesh _mesh = new() { Name = "Sprite" };
    private Sprite? _sprite;
    private float _height;
    private float4 _colour = Drawing.Colour.White;

    public Sprite? Sprite
    {
        get => _sprite;
        set
        {
            _sprite = value;
            _mesh.Clear();
        }
    }

    /// <summary>The height in units of the object; 0 for the picture's own size.</summary>
    public float Height
    {
        get => _height;
        set
        {
            _height = value;
            _mesh.Clear();
        }
    }

    /// <summary>The colour that the picture is multiplied by.</summary>
    public float4 Colour
    {
        get => _colour;
        set
        {
            _colour = value;
            _mesh.Clear();
        }
    }

    protected override void OnEnabled()
    {
        // A material that was set before stays; Show relies on there being one.
        SharedMaterial ??= TextMesh.NewInk();
        base.OnEnabled();
    }

    internal override Mesh? Show(Camera? camera, out float4x4 place)
    {
        place = Transform.LocalToWorld;
        if (Lifetime.IsMissing(_sprite))
            return null;
        var sprite = _sprite.InPixels;
        if (_mesh.VertexCount == 0)
            Paint(sprite);
        if (SharedMaterial!.MainTexture != sprite.Texture)
            Materials[0].MainTexture = sprite.Texture;
        return _mesh;
    }

    protected internal override void OnDestroyed() => Lifetime.Destroy(_mesh);

    private void Paint(Sprite sprite)
    {
        var (rect, texture) = (sprite.Rect, sprite.Texture);
        // A height of 2 makes a rect of 100 by 50 pixels 4 by 2 units; zero or less falls back to
        // PixelsPerUnit.
        var size = new float2(rect.Width, rect.Height) * (_height > 0 ? _height / rect.Height : 1 / sprite.PixelsPerUnit);
        // The pivot is a fraction of the size: at (0.5, 0), 4 by 2 units reach from (-2, 0) to (2,
        // 2).
        var (low, high) = (-size * sprite.Pivot, size * (float2.One - sprite.Pivot));
        _mesh.Positions = [new(low, 0), new(low.X, high.Y, 0), new(high, 0), new(high.X, low.Y, 0)];
        var (pixel, far) = (new float2(1f / texture.Width, 1f / texture.Height), new float2(rect.X + rect.Width, rect.Y + rect.Height));
        var near = new float2(rect.X, rect.Y) * pixel;
        far *= pixel;
        // Same corner order as the positions: lower left, upper left, upper right, lower right.
        _mesh.Uv = [near, new(near.X, far.Y), far, new(far.X, near.Y)];
        _mesh.Colours = [_colour, _colour, _colour, _colour];
        _mesh.SetIndices([0, 1, 2, 2, 3, 0]);
    }
}
