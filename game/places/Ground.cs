using Engine.Content;
using Engine.Drawing;

namespace Game.Places;

/// <summary>A part of a place's ground, which is painted when the content is packed.</summary>
[Authored]
public abstract class GroundPart
{
    public abstract void Paint(Ground into);
}

/// <summary>How a mesh of the ground is drawn.</summary>
public enum GroundUse
{
    /// <summary>The mesh casts no shadow.</summary>
    Flat,
    Raised,
    /// <summary>The mesh neither casts nor receives shadows.</summary>
    Plain,
    /// <summary>The mesh is light in the air.</summary>
    Beam,
}

/// <summary>A level surface with a shader of its own, such as water.</summary>
public sealed record GroundSurface(string Shader, (string Name, float4 Value)[] Values, float Height, (float2 From, float2 To)[] Areas);

/// <summary>Collects what the parts of a ground paint: one mesh for each use, and the surfaces.</summary>
public sealed class Ground(PlaceView view)
{
    private readonly Dictionary<GroundUse, Paint> _paints = [];
    private LightPaint? _beams;

    /// <summary>The position of the camera in the first view.</summary>
    public float3 Eye => view.Position;

    public List<GroundSurface> Surfaces { get; } = [];

    public List<GroundLamp> Lamps { get; } = [];

    public Paint Flat => Find(GroundUse.Flat);
    public Paint Raised => Find(GroundUse.Raised);
    public Paint Plain => Find(GroundUse.Plain);
    public LightPaint Beams => _beams ??= new();

    /// <summary>Whether a point can ever be visible, or anything within a distance of it.</summary>
    public bool IsSeen(float3 place, float near) => view.Sees(place, near);

    public List<(GroundUse Use, Mesh Mesh)> MakeMeshes()
    {
        var meshes = new List<(GroundUse, Mesh)>();
        foreach (var (use, paint) in _paints)
        {
            paint.Shine(Lamps);
            meshes.Add((use, paint.MakeMesh($"{use}")));
        }
        if (_beams != null)
            meshes.Add((GroundUse.Beam, _beams.MakeMesh("Beams")));
        return meshes;
    }

    private Paint Find(GroundUse use)
    {
        if (!_paints.TryGetValue(use, out var paint))
            _paints.Add(use, paint = new());
        return paint;
    }
}
