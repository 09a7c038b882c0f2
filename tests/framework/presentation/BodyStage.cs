/*
 * Builds a small combat world with the systems and components that bodies need, for tests that
 * look at bodies without a window. Tests register models and kinds first, then spawn entities, let
 * the stage tick and read the outcome from Bodies. Assets and kinds go through ConfigsManager and
 * the scene, which outlive a single stage, so each stage has to be disposed of.
 */
using Engine.Drawing;
using Engine.Entities;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Combat;
using Framework.Presentation;
using Framework.Tests.World;
using Framework.World;

namespace Framework.Tests.Presentation;

/// <summary>A world in which entities move, and whose bodies are shown without a window.</summary>
public sealed unsafe class BodyStage : IDisposable
{
    private readonly List<IDAssetPair> _ids = [];

    public BodyStage(params ICombatSystemWrapper[] more)
    {
        Ids = new() { data = new() { Asset = new() } };
        Ids.Initialize();
        // The kinds read the numbers of their references as they stand there.
        Kinds = new();
        var group = new CombatSimulationGroupWrapper();
        // The order matters: systems given by a test come after movement and before the bodies, so
        // that what they decide in a tick can be shown in it. At most 160 bodies fit, a number
        // that BodyTests counts on.
        ICombatSystemWrapper[] systems = [
            new EntityTemplateSystemWrapper(), new CombatSpawnSystemWrapper { MaxCount = 512 }, new TransformHistorySystemWrapper(),
            new PhysicsMovementSystemWrapper(), .. more, new ActorBodySystemWrapper { Capacity = 160 },
        ];
        foreach (var system in systems)
            group.systems.Add(system);
        Stage = new(CombatRuntimeType.Normal, new()
        {
            Name = "Bodies",
            components = { new InstancingRendererManagerWrapper(), new HybridAppearanceManagerWrapper(),
                new PresentationRegisterWrapper(), new OutlineManagerWrapper() },
            groups = { group },
        });
    }

    public EntityKinds Kinds { get; }
    public IDAssetManager Ids { get; }
    public WorldStage Stage { get; }
    public ActorBodySystem Bodies => Stage.World.GetEcsSystem<ActorBodySystem>()!;

    /// <summary>A kind that moves, and whose body consists of these.</summary>
    public ActorBodyInfo AddKind(int id, params IActorBodyComponentWrapper[] components)
    {
        // The info returned is the very object the kind holds, so a test can still change it, for
        // example its DelayDispose, before spawning.
        var body = new CommonBodyWrapper { data = new() { Mask = AppearanceOptions.Role } };
        foreach (var component in components)
            body.data.components.Add(component);
        Kinds.Add(id, new EntityStaticWrapper(), new ActorEntityWrapper(), new PhysicsMovementWrapper(),
            new EntityCustomNumberWrapper(), new EntityResourcesWrapper(), body);
        return body.data;
    }

    /// <summary>A model, by default of one part, under a GUID that ends with its number.</summary>
    public string AddModel(int id, GameObject? model = null)
    {
        if (model == null)
        {
            var part = new GameObject($"model {id}").AddComponent<MeshRenderer>();
            (part.Mesh, part.SharedMaterial) = (new() { Positions = [default, float3.UnitY, float3.UnitX] }, new(Shader.Find("Lit")!));
            model = part.GameObject;
        }
        var guid = $"{id:d32}";
        // References know a model by its GUID, while the configs are keyed by number. Ids turns
        // one into the other.
        Add(Ids[guid], model.AddComponent<AppearanceAsset>());
        return guid;
    }

    /// <summary>A kind of bars, under its number.</summary>
    public static HudBloodAssetReference AddBar(int id)
    {
        var bar = new HudBloodAsset { vertices = [default, float3.UnitY, float3.UnitX], shader = Shader.Find("Hud/Bar") }.Data;
        return new(Add(id, bar));
    }

    /// <summary>Stores a record under its number, by which references find it.</summary>
    public static string Add(int id, IIdentityData record)
    {
        // Update is given no number, so the record must carry its key before that.
        record.SetKey(id);
        ConfigsManager.Instance.Update(record, false);
        return $"{id}";
    }

    public Entity Spawn(int kind, float3 place = default, float4 velocity = default, Entity parent = default)
    {
        // Place and velocity have to be written before Finish. A tick then passes, so a test that
        // counts ticks starts with one already gone, and a failed spawn ends in the assertion
        // here.
        var request = Stage.World.EntitySystem.Spawner.Spawn(kind, new EntitySerialized((EntityAbbr)parent));
        // Skills have neither.
        request.Writer.Write(new Translation { Value = place });
        request.Writer.Write(new Velocity(velocity));
        request.Finish();
        Stage.Tick();
        Assert.True(Stage.World.Values->Nodes.TryGet(new EntitySerialized(request.InstanceId), out var node, EntityRequireLevel.NotNull));
        return node->Entity;
    }

    public void Dispose()
    {
        // The world goes first, while the kinds and numbers its systems use are still there.
        Stage.Dispose();
        Kinds.Dispose();
        Ids.Destroy();
        // Ends only because DestroyNow takes the root off the list at once. Going from the end
        // spares the others from being moved.
        while (Scenes.Base.Roots.Count > 0)
            Lifetime.DestroyNow(Scenes.Base.Roots[^1]);
    }
}
