using Engine.Canvas;
using Engine.Drawing;

namespace Framework.Ui;

/// <summary>Shows over its area what a camera draws into a texture.</summary>
public sealed class TextureImage : Graphic
{
    private Texture? _texture;

    /// <summary>Null while there is nothing to show.</summary>
    public Texture? Texture
    {
        get => _texture;
        set
        {
            if (value == _texture)
                return;
            _texture = value;
            SetMaterialDirty();
        }
    }

    public override Texture? MainTexture => _texture;

    protected override void Fill(CanvasMesh mesh)
    {
        if (_texture != null)
            mesh.AddQuad(PixelAdjustedRect, new(0, 0, 1, 1), Colour, Colour);
    }
}
