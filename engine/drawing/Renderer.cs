using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

public enum ShadowCasting { Off, On, TwoSided, ShadowsOnly }

/// <summary>Something that cameras see: triangles, and a material for each of their sub-meshes.</summary>
public abstract class Renderer : Behaviour
{
    private Material[] _shared = [];
    // A copy of this renderer begins with the shared materials and makes its own.
    [NonSerialized] private Material[]? _own;
    [NonSerialized] private int _place = -1;
    [NonSerialized] private int _sortedIn = -1;
    private int _sortingLayer;

    /// <summary>All enabled renderers, in no order.</summary>
    internal static List<Renderer> Active { get; } = [];

    public ShadowCasting ShadowCasting { get; set; } = ShadowCasting.On;
    public bool ReceivesShadows { get; set; } = true;

    /// <summary>Among transparent things of one queue, those of later layers are drawn later, wherever they stand.</summary>
    public string SortingLayer { get => SortingLayers.Name(_sortingLayer); set => _sortingLayer = SortingLayers.Find(value); }

    /// <summary>Decides among transparent things of one sorting layer, before the distance does.</summary>
    public short SortingOrder { get; set; }

    /// <summary>The materials as they are, perhaps shared with others. Setting them drops the renderer's own copies.</summary>
    public Material[] SharedMaterials
    {
        get => _own ?? _shared;
        set => (_shared, _own) = (value, null);
    }

    /// <summary>This renderer's own materials: copies that are made when they are first asked for.</summary>
    public Material[] Materials
    {
        get => _own ??= [.. _shared.Select(shared => new Material(shared))];
        set => SharedMaterials = value;
    }

    public Material? SharedMaterial
    {
        get => SharedMaterials is [var first, ..] ? first : null;
        set => SharedMaterials = value is null ? [] : [value];
    }

    internal int Sorting => (_sortingLayer << 16) + SortingOrder;

    /// <summary>Whether a sorting group draws it, and cameras therefore leave it out of the scene.</summary>
    internal bool IsSorted => _sortedIn == SortingGroup.Round;

    internal void MarkSorted() => _sortedIn = SortingGroup.Round;

    /// <summary>
    /// The mesh that the camera sees, and its place in the world; null for nothing. Only what turns to a camera needs it.
    /// </summary>
    internal abstract Mesh? Show(Camera? camera, out float4x4 place);

    protected override void OnEnabled()
    {
        _place = Active.Count;
        Active.Add(this);
    }

    protected override void OnDisabled()
    {
        var last = Active[^1];
        Active[_place] = last;
        last._place = _place;
        Active.RemoveAt(Active.Count - 1);
        _place = -1;
    }
}

/// <summary>Shows a mesh where its object stands.</summary>
public sealed class MeshRenderer : Renderer
{
    public Mesh? Mesh { get; set; }

    internal override Mesh? Show(Camera? camera, out float4x4 place)
    {
        place = Transform.LocalToWorld;
        return Mesh;
    }
}
