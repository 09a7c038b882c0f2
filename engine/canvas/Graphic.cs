using Engine.Drawing;
using Engine.Objects;
using Engine.Text;

namespace Engine.Canvas;

/// <summary>Something visible of the interface. It fills a mesh when it has changed, and its canvas draws that from then on.</summary>
public abstract class Graphic : UiBehaviour
{
    private const int Changed = -1;

    private static Material? _defaultMaterial;

    private float4 _colour = Drawing.Colour.White;
    private Material? _material;

    /// <summary>The generation of the atlas whose shapes are in the mesh.</summary>
    [NonSerialized]
    private int _filledFor = Changed;

    /// <summary>The material of graphics that have none of their own.</summary>
    public static Material DefaultMaterial
    {
        get => _defaultMaterial ??= new(Shader.Get("Interface"));
        set => _defaultMaterial = value;
    }

    /// <summary>
    /// Lets drivers finish what they need for pictures from files, also those whose sizes are powers of two, and for drawn ones, which are
    /// of other kinds than the letters' atlas.
    /// </summary>
    public static void WarmUp()
    {
        foreach (var (size, hasSmallerCopies) in (ReadOnlySpan<(int, bool)>)[(3, true), (4, true), (3, false)])
        {
            var picture = new Texture2D(size, size) { HasSmallerCopies = hasSmallerCopies };
            new Material(DefaultMaterial) { MainTexture = picture }.WarmUp(ShaderUse.Instanced);
        }
    }

    /// <summary>A texture of one white pixel, for plain areas.</summary>
    public static Texture WhiteTexture { get; } = MakeWhite();

    public float4 Colour
    {
        get => _colour;
        set
        {
            if (value == _colour)
                return;
            _colour = value;
            SetVerticesDirty();
        }
    }

    /// <summary>
    /// The material that the graphic is drawn with: the default one unless another was set. Several graphics may share one.
    /// </summary>
    public Material? Material
    {
        get => _material ?? DefaultMaterial;
        set
        {
            _material = value;
            SetMaterialDirty();
        }
    }

    /// <summary>Whether touches reach it and end there. Its colour doesn't matter: the clear parts take them too.</summary>
    public bool IsRaycastTarget { get; set; } = true;

    public virtual Texture? MainTexture => WhiteTexture;

    /// <summary>The area that the mesh fills, in the graphic's own space, with its edges on whole pixels of the screen.</summary>
    [field: NonSerialized]
    public Rect PixelAdjustedRect { get; private set; }

    /// <summary>Pixels of the screen to a unit of the graphic's own space, where its mesh was filled last.</summary>
    [field: NonSerialized]
    public float PixelsPerUnit { get; private set; }

    /// <summary>Called with the mesh whenever it has been filled, to change it or to put another in its place.</summary>
    [field: NonSerialized]
    public Action<CanvasMesh>? MeshModifier { get; set; }

    internal CanvasMesh Mesh { get; } = new();
    internal Material? OwnMaterial => _material;

    /// <summary>Whether the mesh must be filled again, also because the atlas has meanwhile dropped what it shows.</summary>
    internal bool IsDirty => _filledFor != GlyphAtlas.Shared.Generation;

    /// <summary>The graphic's index in the layer that collected it last.</summary>
    [field: NonSerialized]
    internal int IndexInLayer { get; set; }

    public void SetVerticesDirty() => _filledFor = Changed;

    public void SetMaterialDirty() => _filledFor = Changed;

    /// <summary>Whether nothing shines through it anywhere in its area.</summary>
    internal virtual bool IsOpaque => false;

    /// <summary>Whether a touch on its area belongs to it. The point is in pixels of the screen.</summary>
    public virtual bool IsHit(float2 screenPoint) => true;

    /// <summary>Adds the triangles, in the graphic's own space.</summary>
    protected abstract void Fill(CanvasMesh mesh);

    internal void FillMesh(Rect area, float pixelsPerUnit)
    {
        PixelAdjustedRect = area;
        PixelsPerUnit = pixelsPerUnit;
        _filledFor = GlyphAtlas.Shared.Generation;
        Mesh.Clear(MainTexture);
        Fill(Mesh);
        MeshModifier?.Invoke(Mesh);
    }

    private static Texture2D MakeWhite()
    {
        var white = new Texture2D(1, 1) { Name = "White" };
        white.SetPixels([255, 255, 255, 255]);
        return white;
    }
}
