using Engine.Objects;

namespace Engine.Drawing;

public enum ShadowCasting { Off, On, TwoSided, ShadowsOnly }

/// <summary>Shows a mesh where its object stands, each sub-mesh with the material of the same number.</summary>
public class MeshRenderer : Behaviour
{
    private Material[] _materials = [];
    private bool _ownsMaterials;
    private int _place = -1;
    private int _sortedIn = -1;

    /// <summary>All that are enabled, in no order.</summary>
    internal static List<MeshRenderer> Active { get; } = [];

    public Mesh? Mesh { get; set; }

    public ShadowCasting ShadowCasting { get; set; } = ShadowCasting.On;
    public bool ReceivesShadows { get; set; } = true;

    /// <summary>The materials as they are, perhaps shared with others. Setting them drops the renderer's own copies.</summary>
    public Material[] SharedMaterials
    {
        get => _materials;
        set => (_materials, _ownsMaterials) = (value, false);
    }

    /// <summary>This renderer's own materials: copies that are made when they are first asked for.</summary>
    public Material[] Materials
    {
        get
        {
            if (!_ownsMaterials)
                SharedMaterials = [.. _materials.Select(shared => new Material(shared))];
            _ownsMaterials = true;
            return _materials;
        }
        set => SharedMaterials = value;
    }

    public Material? SharedMaterial
    {
        get => _materials.Length > 0 ? _materials[0] : null;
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
