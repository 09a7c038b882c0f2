/*
 * Prepares a scene in which instanced models can be drawn with shadows. Both public constructors
 * first run the private one, which makes its own catalogue the current one, adds the shadow
 * feature and initialises the manager. Then they either open a stored place and use its camera, or
 * build a floor, a sun and a camera under one stage object. Put loads an appearance and starts an
 * instance of it. Catalogue and pipeline are shared with everything else, so a studio has to be
 * disposed before other code relies on them.
 */
using Engine.Content;
using Engine.Drawing;
using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Presentation;
using Framework.Rendering;

namespace Gallery.Tests.Presentation;

/// <summary>A crowd, seen as fights are, on a plain floor in the light of the game or in one of its places.</summary>
public sealed class Studio : IDisposable
{
    /// <summary>The ways from the middle to the camera and the sun. Looking down on the floor, z leads away from the viewer.</summary>
    private static readonly float3 TowardsCamera = new(0.32139f, 0.76604f, -0.55667f), TowardsSun = new(-0.444f, 0.545f, -0.711f);

    /// <summary>Of its own, since loading a model for its appearance completes it.</summary>
    private static readonly LocalCatalog Catalog = new(Shelf.CatalogFile);

    /// <summary>
    /// Initialised before any constructor body runs, so it still gets the catalogue that was
    /// current before. Dispose puts it back.
    /// </summary>
    private readonly IAssetCatalog _catalogBefore = AssetCatalog.Current;
    private readonly ShadowMapRendererFeature _shadows = new();
    private readonly GameObject _stage = new("Studio");
    /// <summary>
    /// Null if the floor was built here. Then there is no scene to unload.
    /// </summary>
    private readonly Scene? _place;

    private Studio()
    {
        AssetCatalog.Current = Catalog;
        Pipeline.Add(_shadows);
        Manager.Initialize();
    }

    /// <summary>
    /// The place has to bring a main camera of its own.
    /// </summary>
    public Studio(string place) : this()
    {
        _place = Shelf.Open(place);
        Camera = Camera.Main!;
    }

    /// <summary>
    /// The sun's shadow camera reaches as far as floor to each side of the middle, while the ground
    /// is scaled by four times that. Height counts only for a flat view: 20 shows 10 above the
    /// middle and 10 below.
    /// </summary>
    public Studio(float floor, float height, bool isFlat = false) : this()
    {
        PutSun(floor);
        var ground = new GameObject("Ground", _stage).AddComponent<MeshRenderer>();
        (ground.Mesh, ground.SharedMaterial, ground.ShadowCasting) =
            (Mesh.Quad, new Material(Shader.Find("Lit")!) { Colour = Colour.FromHex("#527372") }, ShadowCasting.Off);
        ground.Transform.Rotation = Mathematics.FromEuler(new(90, 0, 0));
        ground.Transform.LocalScale = new(floor * 4);
        Camera = new GameObject("Camera", _stage).AddComponent<Camera>();
        Camera.Transform.Rotation = Mathematics.LookRotation(-TowardsCamera, float3.UnitY);
        Camera.Transform.Position = TowardsCamera * 72;
        Camera.FieldOfView = 19;
        Camera.IsOrthographic = isFlat;
        Camera.OrthographicSize = height / 2;
    }

    public Camera Camera { get; } = null!;

    public InstancingRendererManager Manager { get; } = new();

    /// <summary>
    /// The order matters: the catalogue has to finish the model before the resource manager is
    /// asked for its appearance.
    /// </summary>
    public static AppearanceAsset Load(string model)
    {
        Catalog.Load<EngineObject>(model).WaitForCompletion();
        return ResManager.Instance.GetResAsync<AppearanceAsset>(model).GetResult()!;
    }

    public InstancingAppearance Put(string model)
    {
        var appearance = Manager.CreateInstance(Load(model));
        Manager.Add(appearance);
        appearance.Start();
        return appearance;
    }

    public void Dispose()
    {
        Manager.Destroy();
        Lifetime.DestroyNow(_stage);
        if (_place != null)
            Scenes.Unload(_place);
        Pipeline.Remove(_shadows);
        // Last, so that everything above is still taken down under the catalogue it was made with.
        AssetCatalog.Current = _catalogBefore;
    }

    private void PutSun(float floor)
    {
        var sun = new GameObject("Sun", _stage);
        // Inactive until all settings below are made, so that light, camera and baker begin with
        // complete ones.
        sun.SetActive(false);
        sun.AddComponent<SceneLight>().Light = new() { Sun = TowardsSun, HazeStart = 74 };
        var camera = sun.AddComponent<Camera>();
        camera.IsOrthographic = true;
        camera.OrthographicSize = floor;
        camera.NearPlane = 0;
        camera.FarPlane = 80;
        // With planes at 0 and 80, a distance of 40 puts the middle of the floor halfway into the
        // depth of the shadow map.
        sun.Transform.Position = TowardsSun * 40;
        sun.Transform.Rotation = Mathematics.LookRotation(-TowardsSun, float3.UnitY);
        var baker = sun.AddComponent<ShadowMapBaker>();
        baker.Color = Colour.Black;
        baker.TextureSize = new(2048, 2048);
        baker._Bias = 0.03f;
        baker.StaticSoft = 0;
        (baker.StaticLayerMask, baker.DynamicLayerMask) = (Layers.Mask("StaticCaster"), Layers.Mask("DynamicCaster"));
        sun.SetActive(true);
    }
}
