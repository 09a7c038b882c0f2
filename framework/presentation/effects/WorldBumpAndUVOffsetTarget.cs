using Engine.Drawing;
using Framework.Base;

namespace Framework.Presentation;

/// <summary>
/// The picture of half the screen's size by which surfaces are bent. It exists while somebody uses it, and all users share it.
/// </summary>
public class WorldBumpAndUVOffsetTarget
{
    private const int downSample = 2;

    private static readonly int s_SsBump = ShaderProperty.Id("_SSBump");

    private RenderTexture? _texture;

    public static WorldBumpAndUVOffsetTarget Instance => Singleton<WorldBumpAndUVOffsetTarget>.Instance;

    /// <summary>The number of users.</summary>
    public int Reference { get; private set; }

    public RenderTexture Request()
    {
        if (_texture == null)
        {
            _texture = RenderTexture.TakeTemporary(new(Math.Max(1, Display.Width / downSample), Math.Max(1, Display.Height / downSample)));
            ShaderGlobals.Set(s_SsBump, _texture);
        }
        Reference++;
        return _texture;
    }

    public void Release(RenderTexture target)
    {
        if (_texture == null || target != _texture)
            throw new ArgumentException("This isn't the shared picture.", nameof(target));
        if (--Reference > 0)
            return;
        RenderTexture.ReturnTemporary(_texture);
        _texture = null;
        ShaderGlobals.Set(s_SsBump, (Texture?)null);
    }
}
