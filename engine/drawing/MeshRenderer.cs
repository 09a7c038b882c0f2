using Engine.Objects;

namespace Engine.Drawing;

public enum ShadowCasting { Off, On, TwoSided, ShadowsOnly }

/// <summary>Shows a mesh where its object stands, each sub-mesh with the material of the same number.</summary>
public class MeshRenderer : Behaviour
{
    private Material[] _shared = [];
    // A copy of this renderer begins with the shared materials and makes its own.
    [NonSerialized] private Material[]? _own;
    [NonSerialized] private int _place = -1;
    [NonSerialized] private int _sortedIn = -1;

    /// <summary>All that are enabled, in no order.</summary>
    internal static List<MeshRenderer> Active { get; } = [];

    public Mesh? Mesh { get; set; }

    public ShadowCasting ShadowCasting { get; set; } = ShadowCasting.On;
    public bool ReceivesShadows { get; set; } = true;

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

    /// <summary>Whether a sorting group draws it, and cameras therefore leave it out of the scene.</summary>
    internal bool IsSorted => _sortedIn == SortingGroup.Round;

    internal void MarkSorted() => _sortedIn = SortingGroup.Round;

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
