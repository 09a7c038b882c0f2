using Engine.Maths;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>A shader with the values of its properties. What a material doesn't set, the shader's defaults or the globals give.</summary>
public sealed class Material : EngineObject
{
    private readonly PropertyTable _values = new();
    private readonly SortedSet<string> _keywords = new(StringComparer.Ordinal);
    private int? _queue;
    private uint _stateVersion;
    private RenderState _state;

    public Material(Shader shader)
    {
        Shader = shader;
        Name = shader.Name;
    }

    /// <summary>A copy with values of its own; the textures are shared.</summary>
    public Material(Material original)
    {
        Shader = original.Shader;
        Name = original.Name;
        _queue = original._queue;
        CanJoin = original.CanJoin;
        _keywords.UnionWith(original._keywords);
        KeywordMask = original.KeywordMask;
        _values.CopyFrom(original._values);
    }

    public Shader Shader { get; }

    /// <summary>
    /// Says that this will be drawn later in the scene. The driver finishes its program behind the next screen that covers the world, for
    /// textures of the kind that the material has by then.
    /// </summary>
    /// <param name="use">What is drawn with it.</param>
    /// <param name="inWorld">Whether it is drawn into the world's picture, and not into one for a screen.</param>
    public void WarmUp(ShaderUse use, bool inWorld = true) => ShaderWarmer.Expect(this, use, inWorld);

    /// <summary>Lower queues are drawn first. From 2501 on surfaces are transparent and drawn from back to front.</summary>
    public int RenderQueue { get => _queue ?? Shader.RenderQueue; set => _queue = value; }

    /// <summary>Whether renderers that share this material and a mesh are drawn in one go.</summary>
    public bool CanJoin { get; set; } = true;

    /// <summary>The material's main colour; transparent black if the shader has none.</summary>
    public float4 Colour
    {
        get => Shader.MainColour is { } id ? GetVector(id) : default;
        set { if (Shader.MainColour is { } id) SetVector(id, value); }
    }

    public Texture? MainTexture
    {
        get => Shader.MainTexture is { } id ? GetTexture(id) : null;
        set { if (Shader.MainTexture is { } id) SetTexture(id, value); }
    }

    /// <summary>Scale and offset of the main texture, x and y each. It is also the vector of the texture's name with "_ST".</summary>
    public float4 MainTextureTransform
    {
        get => Shader.MainTextureTransform is { } id ? GetVector(id) : new(1, 1, 0, 0);
        set { if (Shader.MainTextureTransform is { } id) SetVector(id, value); }
    }

    internal uint Version => _values.Version;
    internal PropertyTable Values => _values;
    internal uint KeywordMask { get; private set; }

    internal RenderState State
    {
        get
        {
            if (_stateVersion != Version)
            {
                _state = RenderState.Read(this);
                _stateVersion = Version;
            }
            return _state;
        }
    }

    /// <summary>Whether the material sets this property or its shader knows it.</summary>
    public bool Has(int property) => _values.Has(property) || Shader.FindProperty(property) is not null;

    public float GetFloat(int property) => GetVector(property).X;
    public void SetFloat(int property, float value) => SetVector(property, new(value, 0, 0, 0));

    public int GetInt(int property) => Mathematics.ToInt(GetFloat(property));
    public void SetInt(int property, int value) => SetFloat(property, value);

    /// <summary>The value of a vector, colour or number.</summary>
    public float4 GetVector(int property)
    {
        if (_values.TryGet(property, out float4 value))
            return value;
        if (Shader.FindProperty(property) is { } declared)
            return declared.Default;
        return new(RenderState.DefaultOf(property) ?? 0, 0, 0, 0);
    }

    public void SetVector(int property, float4 value) => _values.Set(property, value);

    public float4 GetColour(int property) => GetVector(property);
    public void SetColour(int property, float4 value) => SetVector(property, value);

    public Texture? GetTexture(int property) => _values.TryGet(property, out Texture? value) ? value : null;
    public void SetTexture(int property, Texture? value) => _values.Set(property, value);

    public bool IsKeywordEnabled(string keyword) => _keywords.Contains(keyword);

    public void SetKeyword(string keyword, bool enabled)
    {
        if (enabled ? _keywords.Add(keyword) : _keywords.Remove(keyword))
            KeywordMask = Shader.MaskOf(_keywords);
    }
}
