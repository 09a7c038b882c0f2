using Engine.Objects;

namespace Engine.Drawing;

public enum ShaderPropertyKind { Float, Vector, Colour, Matrix, Texture }

/// <summary>A property that a shader declares, with the value of materials that don't set it. Textures are white by default.</summary>
public sealed record ShaderPropertyInfo(int Id, ShaderPropertyKind Kind, float4 Default, bool IsInstanced);

/// <summary>One way to draw with a shader. Renderers are chosen by the tag.</summary>
public sealed record ShaderPass(string Tag, string Vertex, string Fragment);

/// <summary>How surfaces are drawn: the passes, the properties that materials set, and the keywords that select variants.</summary>
public sealed class Shader : EngineObject
{
    /// <summary>The pass that draws a surface in the ordinary way.</summary>
    public const string ForwardTag = "Forward";

    private static readonly Dictionary<string, Shader> Known = [];

    private readonly Dictionary<int, ShaderPropertyInfo> _properties = [];

    internal Shader(string name, int renderQueue, IEnumerable<ShaderPropertyInfo> properties, string[] keywords, ShaderPass[] passes)
    {
        Name = name;
        RenderQueue = renderQueue;
        Keywords = keywords;
        Passes = passes;
        foreach (var property in properties)
        {
            _properties.Add(property.Id, property);
            MainTexture ??= property.Kind == ShaderPropertyKind.Texture ? property.Id : null;
            MainColour ??= property.Kind == ShaderPropertyKind.Colour ? property.Id : null;
        }
        if (MainTexture is { } main)
            MainTextureTransform = ShaderProperty.Id(ShaderProperty.Name(main) + "_ST");
        Known[name] = this;
    }

    public int RenderQueue { get; }
    public IReadOnlyList<string> Keywords { get; }
    public IReadOnlyList<ShaderPass> Passes { get; }
    public IReadOnlyCollection<ShaderPropertyInfo> Properties => _properties.Values;

    /// <summary>The first texture, and the first colour, that the shader declares.</summary>
    internal int? MainTexture { get; }
    internal int? MainColour { get; }
    internal int? MainTextureTransform { get; }

    /// <summary>The shader of this name that was loaded last. The engine's own are always there.</summary>
    public static Shader? Find(string name) => Known.GetValueOrDefault(name) ?? ShaderFile.LoadBuiltIn(name);

    internal static Shader Get(string name) => Find(name) ?? throw new ArgumentException($"There is no shader '{name}'.", nameof(name));

    /// <summary>One bit for each of the shader's keywords that is among these.</summary>
    internal uint MaskOf(IReadOnlySet<string> keywords)
    {
        var mask = 0u;
        for (var i = 0; i < Keywords.Count; i++)
        {
            if (keywords.Contains(Keywords[i]))
                mask |= 1u << i;
        }
        return mask;
    }

    internal ShaderPropertyInfo? FindProperty(int id) => _properties.GetValueOrDefault(id);

    internal int FindPass(string tag)
    {
        for (var i = 0; i < Passes.Count; i++)
        {
            if (Passes[i].Tag == tag)
                return i;
        }
        return -1;
    }

    protected internal override void OnDestroyed()
    {
        if (Known.GetValueOrDefault(Name) == this)
            Known.Remove(Name);
        Pipeline.Free(this);
    }
}

/// <summary>A program for the graphics device that draws nothing but computes. Its kernels are counted from 0.</summary>
public sealed class ComputeShader : EngineObject
{
    private static readonly Dictionary<string, ComputeShader?> BuiltIn = [];

    internal ComputeShader(string name, string[] kernels)
    {
        Name = name;
        Kernels = kernels;
        Values = [.. kernels.Select(_ => new PropertyTable())];
    }

    public IReadOnlyList<string> Kernels { get; }

    /// <summary>Finds one of the engine's own compute shaders.</summary>
    public static ComputeShader? Find(string name)
    {
        if (!BuiltIn.TryGetValue(name, out var known) || known is { IsDestroyed: true })
            BuiltIn[name] = known = ShaderFile.LoadBuiltInCompute(name);
        return known;
    }

    /// <summary>The values that each kernel reads.</summary>
    internal PropertyTable[] Values { get; }

    internal void Set(int property, float4 value)
    {
        foreach (var kernel in Values)
            kernel.Set(property, value);
    }

    internal void Set(int kernel, int property, Texture? texture) => Values[kernel].Set(property, texture);

    protected internal override void OnDestroyed() => Pipeline.Free(this);
}
