/*
 * Keeps vectors, matrices and textures in a dictionary each and counts their changes, so that a
 * reader can tell whether what it derived from them is still current. Material.State relies on
 * this and reads the render state again only when Version differs from the one it remembers.
 */
using Engine.Maths;

namespace Engine.Drawing;

/// <summary>Values of shader properties by id. The version grows with every change.</summary>
internal sealed class PropertyTable
{
    private readonly Dictionary<int, float4> _vectors = [];
    private readonly Dictionary<int, float4x4> _matrices = [];
    private readonly Dictionary<int, Texture?> _textures = [];

    /// <summary>
    /// Starts at 1, so that a reader whose remembered version is still 0 reads at its first use.
    /// </summary>
    public uint Version { get; private set; } = 1;

    /// <summary>
    /// Lays the other table's values over those here; ids that only this table has stay.
    /// </summary>
    public void CopyFrom(PropertyTable other)
    {
        foreach (var (id, value) in other._vectors)
            _vectors[id] = value;
        foreach (var (id, value) in other._matrices)
            _matrices[id] = value;
        foreach (var (id, value) in other._textures)
            _textures[id] = value;
        Version++;
    }

    public bool Has(int id) => _vectors.ContainsKey(id) || _textures.ContainsKey(id) || _matrices.ContainsKey(id);

    public bool TryGet(int id, out float4 value) => _vectors.TryGetValue(id, out value);

    public bool TryGet(int id, out float4x4 value) => _matrices.TryGetValue(id, out value);

    public bool TryGet(int id, out Texture? value) => _textures.TryGetValue(id, out value);

    public void Set(int id, float4 value)
    {
        if (_vectors.TryGetValue(id, out var old) && old.Equals(value))
            return;
        _vectors[id] = value;
        Version++;
    }

    public void Set(int id, float4x4 value)
    {
        if (_matrices.TryGetValue(id, out var old) && old.Equals(value))
            return;
        _matrices[id] = value;
        Version++;
    }

    public void Set(int id, Texture? value)
    {
        // The key has to be present too: a null set for the first time is stored, and Has then
        // finds it.
        if (_textures.TryGetValue(id, out var old) && old == value)
            return;
        _textures[id] = value;
        Version++;
    }
}
