/*
 * Builds a small running combat world on a studio floor, so that tests can place units, change
 * their components, play effects and draw the result. Put makes a kind for a model when it is
 * first asked for, stores its records in _configs and asks the spawner for an entity. The instance
 * number it returns is the handle for Find, Change and Play, which work once a tick of Run has
 * brought the entity. Records are found in two steps: a name leads to a GUID in _guids, and _ids
 * turns the GUID into the key that _configs uses.
 */
using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.Presentation;
using Framework.World;

namespace Gallery.Tests.Presentation;

/// <summary>A small world on the studio's floor. Its kinds are made by tests, out of the models, bars and steps of the content.</summary>
public sealed unsafe class Battlefield : IDisposable
{
    /// <summary>
    /// Kinds are numbered upwards from here in the order in which their models are first asked for.
    /// </summary>
    private const int FirstKind = 5001;

    private readonly ConfigsManager _configs = new();
    private readonly IDAssetManager _ids = new() { data = new() { Asset = new() } };
    private readonly Root _root = new();
    private readonly Studio _studio = new(30, 22);
    private readonly Dictionary<string, string> _guids = [];
    private readonly Dictionary<string, int> _kinds = [];

    public Battlefield(params ICombatSystemWrapper[] more)
    {
        ContentAssembly.Register(typeof(CombatWorld).Assembly);
        // Comes before the list of systems, because LoadNumbers in that list already needs _ids to
        // turn a GUID into a key.
        _ids.Initialize();
        Shelf.Put("Effects");
        var group = new CombatSimulationGroupWrapper();
        // The group gets the systems in this order. Those of a test stand after movement and
        // before the ones that show bodies, effects and numbers.
        ICombatSystemWrapper[] systems = [
            new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper(),
            new TransformHistorySystemWrapper(), new PhysicsMovementSystemWrapper(),
            .. more, new ActorBodySystemWrapper(), new FXSystemWrapper(),
            new FlutterSystemWrapper { Asset = new(LoadNumbers()), DefaultStyle = Look(28, "#F4F1E8"), Styles = Styles },
        ];
        foreach (var system in systems)
            group.systems.Add(system);
        World = new(1, new()
        {
            Name = "Battlefield",
            components = { new InstancingRendererManagerWrapper(),
                new HybridAppearanceManagerWrapper(), new PresentationRegisterWrapper() },
            groups = { group },
        }, CombatRuntimeType.Normal);
        _root.AddComponent(World);
        _root.Initialize();
        LoadableHelper.LoadAsync(_root);
        _root.runner.Restore();
    }

    public CombatWorld World { get; }

    /// <summary>
    /// Critical damage, healing and plain damage of camp A have looks of their own. Plain damage of
    /// camp B matches none of them and is left to DefaultStyle. Look turns a size into a scale by
    /// dividing it by 64, so 42 becomes about 0.66, and {0} in a format is the place of the number.
    /// </summary>
    private static HitStyle[] Styles => [
        new() { ClassifyFilter = HitClassifyFilter.Damages, StatusFilter = HitStatus.Critical, Style = Look(42, "#F2A93B", "{0}!") },
        new() { ClassifyFilter = HitClassifyFilter.RegainHp, StatusFilter = HitStatus.Nothing, Style = Look(28, "#6CC070", "+{0}") },
        new()
        {
            ClassifyFilter = HitClassifyFilter.Damages,
            StatusFilter = HitStatus.Nothing,
            CampFilter = EntityCampFilterAbsolute.CampA,
            Style = Look(26, "#F2857C", "-{0}"),
        },
    ];

    /// <summary>
    /// Asks for one that looks like this model and has this bar. It comes with the next tick, and is known by what is returned.
    /// </summary>
    public int Put(string model, string bar, float3 place, float degrees, float speed = 0)
    {
        // The kind must be stored before the spawner is asked for its id, and FindKind sees to
        // that.
        var request = World.EntitySystem.Spawner.Spawn(FindKind(model, bar));
        var turn = Mathematics.FromEuler(new(0, degrees, 0));
        request.Writer.Write(new Translation { Value = place });
        request.Writer.Write(new Rotation { Value = turn });
        // The unit moves the way it faces: 0 degrees is +Z and 90 degrees is +X. With a speed of 0
        // it stands.
        request.Writer.Write(new Velocity(new(Mathematics.Rotate(turn, float3.UnitZ), speed)));
        request.Finish();
        return request.InstanceId;
    }

    public Entity Find(int instance)
    {
        // Fails the test if the entity isn't there, for example when no tick has run since Put.
        Assert.True(World.Values->Nodes.TryGet(new EntitySerialized(instance), out var node, EntityRequireLevel.NotNull));
        return node->Entity;
    }

    /// <summary>
    /// Reads the component, hands it to the function and writes back what that returns. As
    /// components are structs, a function that alters its argument must also return it, or the
    /// change is lost.
    /// </summary>
    public void Change<T>(int instance, Func<T, T> change) where T : unmanaged, IEntityComponent =>
        World.EntityManager.Set(Find(instance), change(World.EntityManager.Get<T>(Find(instance))));

    /// <summary>Plays an effect on one of them, or from there to another one.</summary>
    public void Play(string effect, int who, int target = 0)
    {
        var bodies = World.GetEcsSystem<ActorBodySystem>()!;
        var asset = new AppearanceAssetReference(Load(effect, () => Studio.Load("effect/" + effect)));
        var body = bodies.FindBody(Find(who).Index)!;
        // A target of 0 stands for none, and the effect then has the same body as source and
        // target.
        if (target == 0)
            bodies.FX!.Play(asset, body, body, 9, 1, AppearanceOptions.FXMap);
        else
        {
            // A linked effect runs from the shooting point of the one body to the chest of the
            // other, so both models need these dummies.
            var link = bodies.FindBody(Find(target).Index)!.GetDummy(DummyId.CHEST);
            bodies.FX!.PlayLinked(asset.GetAssetIdentity(), body, body.GetDummy(DummyId.SHOOT), link, 9, 1);
        }
    }

    public void Run(Gallery gallery, int frames = 1)
    {
        for (var i = 0; i < frames; i++)
        {
            // The tick moves the units first, then the instances are brought up to date, then the
            // frame is drawn. In another order the picture would show the instances of an earlier
            // tick.
            World.Update();
            World.GetComponent<InstancingRendererManager>()!.LateUpdate();
            gallery.Run();
        }
    }

    public void Dispose()
    {
        // The world is stopped and destroyed before the records and the studio it was built on.
        _root.runner.Active = false;
        _root.Destroy();
        _configs.Destroy();
        _ids.Destroy();
        _studio.Dispose();
    }

    /// <param name="size">In pixels of a screen with 1080 lines.</param>
    /// <param name="colour">The colour of the letters.</param>
    /// <param name="format">The text.</param>
    private static FlutterStyle Look(float size, string colour, string format = "") => new()
    {
        FontName = "number",
        AnimationName = "rise",
        FontGap = -16,
        Color = Engine.Drawing.Colour.FromHex(colour),
        Format = format,
        OffsetMin = new(-0.35f, 3.4f),
        OffsetMax = new(0.35f, 3.4f),
        ScaleMin = new(size / 64),
        ScaleMax = new(size / 64),
    };

    private string LoadNumbers() => Load("numbers", () => Shelf.Load<HudTextAsset>("hud/numbers").data);

    private int FindKind(string model, string bar)
    {
        // Kinds are kept by model alone, so the bar counts just in the first call for a model.
        if (_kinds.TryGetValue(model, out var id))
            return id;
        id = FirstKind + _kinds.Count;
        _kinds.Add(model, id);
        // Towers turn their heads towards a target. The same flag chooses between the events of
        // towers and fighters below.
        var aims = model.StartsWith("tower", StringComparison.Ordinal) ? AppearanceOptions.HeadRotation : 0;
        var body = new CommonBodyWrapper { data = new() { Mask = AppearanceOptions.Role | aims } };
        body.data.components.Add(new BodyAppearanceWrapper { Asset = new(LoadModel(model)) });
        body.data.components.Add(new BodyInstancingAnimatorWrapper());
        // Loading the model again costs nothing, as Load returns the GUID it already has. The
        // record must be an AppearanceAsset with a TOP dummy, since the bar hangs one unit above
        // that point.
        var top = ((AppearanceAsset)_configs[_ids[LoadModel(model)]]!).dummys![DummyId.TOP]!.Position;
        body.data.components.Add(
            new HudBloodBarWrapper { When = HudBloodShowWhen.NotFull, Offset = top + float3.UnitY, Asset = new(LoadBar(bar)) });
        body.data.components.Add(new BodyPresentationWrapper { EventRpAsset = new(LoadEvents(aims == 0 ? "fighter" : "tower")) });
        var kind = new EntityData { Id = id, Name = model };
        foreach (var wrapper in new IComponentWrapper[]
        {
            new EntityStaticWrapper { Delay = 2 }, new ActorEntityWrapper(), new PhysicsMovementWrapper(),
            new EntityCustomNumberWrapper { Items = [new() { Value = 100 }] },
            new EntityResourcesWrapper { data = new() { Hp = 100 } }, body,
        })
            kind.components.Add(wrapper);
        // Stored when its components are complete, as spawning finds the kind by this id.
        _configs.Update(kind, false);
        return id;
    }

    private string LoadModel(string name) => Load(name, () => Studio.Load(name));

    private string LoadBar(string name) => Load(name, () => Shelf.Load<HudBloodAsset>("hud/" + name).Data);

    /// <summary>With the presentations that it names, which it finds by their GUIDs.</summary>
    private string LoadEvents(string name) => Load(name, () =>
    {
        var events = Shelf.Load<EventRpAsset>("show/" + name).data;
        // The GUIDs in these records are also the names under which the shelf and the studio load
        // the content, so they are stored under them and get no new ones.
        foreach (var item in events.Events)
        {
            // Fighters and towers may name the same presentation, which is then already there with
            // its assets.
            if (_configs.Have(_ids[item.Asset!.Guid]))
                continue;
            var presentation = Shelf.Load<PresentationAsset>(item.Asset.Guid).data;
            Store(item.Asset.Guid, presentation);
            var assets = new List<AssetReference>();
            presentation.CollectAssets(assets);
            assets.ForEach(asset => Store(asset.Guid, Studio.Load(asset.Guid)));
        }
        return events;
    });

    /// <summary>Stores a record as loaders do, under a GUID of its own.</summary>
    private string Load(string name, Func<IIdentityData> load)
    {
        // Models, bars, events, effects and numbers share this dictionary, so a name must be
        // unique among them. Asking again for a name returns its first GUID without loading
        // anything.
        if (_guids.TryGetValue(name, out var guid))
            return guid;
        _guids.Add(name, guid = Guid.NewGuid().ToString("N"));
        Store(guid, load());
        return guid;
    }

    private void Store(string guid, IIdentityData record)
    {
        // The record has to carry the key that _ids gives for its GUID, because lookups go through
        // _configs[_ids[guid]].
        record.SetKey(_ids[guid]);
        _configs.Update(record, false);
    }

    private sealed class Root : RunnableNode, IRootNode;
}
