/*
 * Keeps two static dictionaries that the Find methods read. Each register that is created or
 * destroyed changes the list and has both refilled from it, in order of creation, so later
 * registers overwrite equal names.
 */
using Engine.Drawing;
using Engine.Objects;

namespace Framework.Rendering;

/// <summary>Lets code find a scene's shaders by name while its object exists. The newest register wins.</summary>
public sealed class ShaderRegister : Behaviour
{
    private static readonly List<ShaderRegister> _registers = new(4);
    private static readonly Dictionary<string, Shader> _shaders = new(32);
    private static readonly Dictionary<string, ComputeShader> _computes = new(32);

    public Shader[] shaders = [];
    public ComputeShader[] computes = [];

    /// <summary>
    /// Gives null for a name that no living register holds.
    /// </summary>
    public static Shader? FindShader(string name) => _shaders.GetValueOrDefault(name);

    public static ComputeShader? FindCompute(string name) => _computes.GetValueOrDefault(name);

    protected override void OnCreated()
    {
        _registers.Add(this);
        Rebuild();
    }

    protected override void OnDestroyed()
    {
        _registers.Remove(this);
        // Refilling uncovers older entries: if two registers hold the same name and the newer
        // goes, the older one's shader is found again.
        Rebuild();
    }

    private static void Rebuild()
    {
        _shaders.Clear();
        _computes.Clear();
        foreach (var register in _registers)
        {
            foreach (var shader in register.shaders)
                _shaders[shader.Name] = shader;
            foreach (var compute in register.computes)
                _computes[compute.Name] = compute;
        }
    }
}
