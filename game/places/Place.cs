using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Rendering;

namespace Game.Places;

/// <summary>
/// Builds what a place is made of, below its own object. Its plan has x to the right, z towards the camera, turns in degrees, and models
/// that look towards the camera.
/// </summary>
public abstract class Place : Behaviour
{
    [NonSerialized]
    private readonly HashSet<EngineObject> _made = [];

    /// <summary>The parts of each model as one mesh, for all that needn't move them: each kind is one draw, and its shadows another.</summary>
    [NonSerialized]
    private readonly Dictionary<string, GameObject> _joined = [];

    /// <summary>What stands in it. The plan calls them by their names.</summary>
    public GameObject[] Models = [];

    /// <summary>Where a camera stands that looks down on a place.</summary>
    public static float3 Above(float3 place, float pitch, float turn, float distance) => place + Direction(turn, pitch) * distance;

    /// <summary>Degrees from the camera's side towards the right, and upwards.</summary>
    public static float3 Direction(float turn, float up)
    {
        float a = turn * Mathematics.DegreesToRadians, e = up * Mathematics.DegreesToRadians;
        return new(MathF.Sin(a) * MathF.Cos(e), MathF.Sin(e), MathF.Cos(a) * MathF.Cos(e));
    }

    protected abstract void Build();

    protected virtual GameObject Find(string model) =>
        Array.Find(Models, one => one.Name == model) ?? throw new ContentException($"{Name} has no model {model}.");

    protected override void OnCreated() => Build();

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        foreach (var made in _made)
            Lifetime.Destroy(made);
    }

    /// <summary>Lets the sun shine, and cast the shadows of an area of this half height, so many times as wide.</summary>
    protected ShadowMapBaker Shine(Daylight light, float3 middle, float halfSize, float depth = 80, int wide = 1)
    {
        var sun = new GameObject("Sun", GameObject);
        sun.SetActive(false);
        sun.AddComponent<SceneLight>().Light = light;
        var camera = sun.AddComponent<Camera>();
        (camera.IsOrthographic, camera.OrthographicSize, camera.NearPlane, camera.FarPlane) = (true, halfSize, 0, depth);
        var towards = Mathematics.Normalise(light.Sun);
        sun.Transform.Position = Paint.ToWorld(middle) + towards * (depth / 2);
        sun.Transform.Rotation = Mathematics.LookRotation(-towards, float3.UnitY);
        var baker = sun.AddComponent<ShadowMapBaker>();
        (baker.Color, baker.TextureSize, baker._Bias, baker.StaticSoft) = (Colour.Black, new(2048 * wide, 2048), 0.03f, 0);
        (baker.StaticLayerMask, baker.DynamicLayerMask) = (Layers.Mask("StaticCaster"), Layers.Mask("DynamicCaster"));
        sun.SetActive(true);
        return baker;
    }

    /// <summary>Adds something that has its place already.</summary>
    protected GameObject Put(string model) => Lifetime.Instantiate(Find(model), Transform);

    /// <summary>Something that stands for itself: a building, or what moves. Parts can be turned.</summary>
    protected GameObject Put(
        string model, float x, float z, float turn = 0, float scale = 1, float y = 0, bool moves = false, float tilt = 0, params ReadOnlySpan<(string Part, float3 Turn)> pose)
    {
        var thing = Put(model);
        if (pose.IsEmpty)
            JoinParts(model, thing);
        thing.Transform.Position = Paint.ToWorld(new(x, y, z));
        thing.Transform.Rotation = Mathematics.FromEuler(new(-tilt, 180 - turn, 0));
        thing.Transform.LocalScale = new(scale);
        var parts = new List<Transform>();
        thing.GetComponentsInChildren(parts);
        foreach (var part in parts)
            part.GameObject.Layer = Layers.Find(moves ? "DynamicCaster" : "StaticCaster");
        foreach (var (name, turned) in pose)
        {
            var part = parts.Find(one => one.GameObject.Name == name) ?? throw new ArgumentException($"{model} has no part {name}.");
            var q = Mathematics.FromEuler(turned);
            part.LocalRotation = Mathematics.Multiply(part.LocalRotation, new(q.X, -q.Y, -q.Z, q.W));
        }
        return thing;
    }

    private void JoinParts(string model, GameObject thing)
    {
        if (!_joined.TryGetValue(model, out var joined))
        {
            _joined.Add(model, joined = GameObject.CreateTemplate("Joined"));
            _made.Add(joined);
            _made.UnionWith(JoinedScenery.Join(Find(model), joined));
        }
        JoinedScenery.FindParts(thing).ForEach(part => part.Enabled = false);
        Lifetime.Instantiate(joined, thing.Transform);
    }

    protected MeshRenderer Put(string name, Paint paint, Material material, string layer = "Default", ShadowCasting casting = ShadowCasting.Off) =>
        Put(name, paint.MakeMesh(name), material, layer, casting);

    /// <summary>What glows gets a halo; light on the ground has none.</summary>
    protected MeshRenderer Put(LightSheets light, bool glows)
    {
        var material = new Material(Shader.Find("Unlit")!) { Name = "Light", RenderQueue = 3000 };
        material.SetInt(ShaderProperty.Id("_DstFactor"), (int)BlendFactor.One);
        material.SetInt(ShaderProperty.Id("_CullMode"), (int)CullMode.None);
        material.SetInt(ShaderProperty.Id("_ZWrite"), 0);
        material.SetFloat(ShaderProperty.Id("_Glow"), glows ? 1 : 0);
        return Put("Light", light.MakeMesh(), material);
    }

    protected MeshRenderer Put(string name, Mesh mesh, Material material, string layer = "Default", ShadowCasting casting = ShadowCasting.Off)
    {
        var renderer = new GameObject(name, GameObject) { Layer = Layers.Find(layer) }.AddComponent<MeshRenderer>();
        (renderer.Mesh, renderer.SharedMaterial, renderer.ShadowCasting) = (mesh, material, casting);
        _made.Add(material);
        if (mesh != Mesh.Quad)
            _made.Add(mesh);
        return renderer;
    }
}
