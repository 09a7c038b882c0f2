using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Combat;
using Framework.Map;
using Framework.World;

namespace Framework.Presentation;

/// <summary>Somebody under the pointer.</summary>
public struct SelectionTarget
{
    /// <summary>Null for nobody.</summary>
    public Entity Entity;
    public float3 Position;

    /// <summary>Along the ray.</summary>
    public float Distance;

    public static SelectionTarget Empty => new() { Distance = float.MaxValue };
}

[Flags]
public enum SelectionRequestOptions
{
    /// <summary>Shows on all bodies whether they would do.</summary>
    MarkCandidate = 1,
    MarkSelected = 2,
}

/// <summary>Whom the player may point at, and whom he does.</summary>
public unsafe struct SelectionRequest
{
    public SelectionRequestStatus Status;

    /// <summary>As whom the filter sees them.</summary>
    public EntityNode* Master;
    public EntityFilterCombination Filter;
    public ActorStatusMask StatusFilter;
    public SelectionRequestOptions Options;
    public float MaxDistance;

    /// <summary>From the eye through the pointer.</summary>
    public Ray Ray;
    public Ray Last;

    /// <summary>The nearest one of the last look.</summary>
    public SelectionTarget Result;

    /// <summary>The nearest one so far.</summary>
    public SelectionTarget Checking;

    /// <summary>Shows on bodies that they are meant.</summary>
    public bool SelectIfHit;

    public readonly bool HasOptions(SelectionRequestOptions options) => (Options & options) != 0;

    public void UpdateResult()
    {
        Result = Checking;
        Checking = SelectionTarget.Empty;
    }

    /// <summary>Takes a body that is nearer than all before. The look goes through them one by one.</summary>
    public bool SetResult(Entity entity, float3 position, float distance)
    {
        if (!(distance < Checking.Distance))
            return false;
        Checking = new() { Entity = entity, Position = position, Distance = distance };
        return true;
    }

    internal void Begin(Ray ray, EntityNode* master, in EntityFilterCombination filter, float maxDistance, bool selectIfHit)
    {
        Status = SelectionRequestStatus.Checking;
        Master = master;
        Ray = ray;
        Filter = filter;
        MaxDistance = maxDistance;
        SelectIfHit = selectIfHit;
        Checking = SelectionTarget.Empty;
        Result = SelectionTarget.Empty;
    }
}

public class PointerSelectionSystemWrapper : CombatSystemWrapper<TargetSelectionSystem>;

/// <summary>Finds whom the player means with the pointer: the nearest body under it that passes a filter. It looks in every frame.</summary>
public unsafe class TargetSelectionSystem : CombatSystem<PointerSelectionSystemWrapper>, IInputUpdate
{
    private EntityQuery _bodies;
    private PlacementHandles _placement;
    private ComponentHandle<MiniPhysicsBody> _shapes;
    private ComponentHandle<ActorStatusComponent> _statuses;

    /// <summary>It stays at its address.</summary>
    public SelectionRequest* Request { get; private set; }

    public SelectionRequest* BeginSelector(
        Ray ray, EntityNode* master, in EntityFilterCombination filter, float maxDistance, bool selectIfHit)
    {
        Request->Begin(ray, master, filter, maxDistance, selectIfHit);
        return Request;
    }

    /// <summary>The pointer has moved, or not.</summary>
    public void UpdateSelector(Ray ray) => Request->Ray = ray;

    /// <summary>The last look takes the mark from the body that was meant.</summary>
    public void EndSelector()
    {
        Request->Status = SelectionRequestStatus.Stopping;
        Request->SelectIfHit = false;
    }

    /// <summary>Looks once, here and now, and leaves what is under way alone.</summary>
    public SelectionRequest SelectSync(
        EntityQuery query, Ray ray, in EntityFilterCombination filter, float maxDistance, EntityNode* master, bool selectIfHit)
    {
        var request = default(SelectionRequest);
        request.Begin(ray, master, filter, maxDistance, selectIfHit);
        Look(&request, query);
        request.Status = SelectionRequestStatus.None;
        return request;
    }

    public void InputUpdate()
    {
        if (Request->Status == SelectionRequestStatus.None)
            return;
        Look(Request, _bodies);
        if (Request->Status == SelectionRequestStatus.Stopping)
            Request->Status = SelectionRequestStatus.None;
    }

    protected override void OnCreate()
    {
        Request = NativeMemory.AllocateZeroed<SelectionRequest>(1, AllocatorKind.Persistent);
        _bodies = this.ActiveQueryRO<EntityClassify, MiniPhysicsBody>();
        _placement = new(State);
        _shapes = State.GetComponentHandle<MiniPhysicsBody>(isReadOnly: true);
        _statuses = State.GetComponentHandle<ActorStatusComponent>();
    }

    protected override void OnUpdate() { }

    protected override void OnDestroy() => NativeMemory.Free(Request, AllocatorKind.Persistent);

    private void Look(SelectionRequest* request, EntityQuery query)
    {
        request->UpdateResult();
        query.RunBatches(new TargetSelectionJob(request, Nodes, _placement, _shapes, _statuses));
        request->UpdateResult();
    }
}

/// <summary>Looks for the nearest body that the ray meets. Chunks must come one after another.</summary>
public readonly unsafe struct TargetSelectionJob(SelectionRequest* request, EntityNodeStorage nodes, PlacementHandles placement,
    ComponentHandle<MiniPhysicsBody> shapes, ComponentHandle<ActorStatusComponent> statuses) : IBatchJob
{
    public void Execute(ChunkView batch, int index)
    {
        var entities = batch.Get(default(EntityHandle));
        var placements = new Placements(batch, placement);
        var bodies = batch.Get(shapes);
        var marks = batch.Get(statuses);
        for (var i = 0; i < entities.Length; i++)
        {
            ref var body = ref bodies[i];
            if (body.Shape.Type is PhysicsShapeType.Point or PhysicsShapeType.Ray || !body.HasFeature(PhysicsBodyFeatures.Selectable))
                continue;
            var passes = request->Filter.Pass(request->Master, nodes[entities[i]]);
            if (!marks.IsEmpty)
            {
                if (request->HasOptions(SelectionRequestOptions.MarkCandidate))
                    marks[i].Set(ActorStatusType.Candidate, passes);
                marks[i].Set(ActorStatusType.Selected, false);
            }
            if (passes && Meets(placements.Place(i, Grasp(body.Shape), body.Weight, body.Features), out var distance)
                && request->SetResult(entities[i], placements.GetPosition(i), distance) && request->SelectIfHit && !marks.IsEmpty)
                marks[i].Set(ActorStatusType.Selected, true);
        }
    }

    /// <summary>Whatever the body's shape, the finger meets a sphere as high as it is.</summary>
    private static PhysicsShape Grasp(PhysicsShape shape)
    {
        shape.Type = PhysicsShapeType.Sphere;
        shape.Values = new(shape.Values.Y);
        return shape;
    }

    private bool Meets(in CollisionBody body, out float distance) =>
        RayCaster.CastAll(request->Ray, body, request->MaxDistance, out _, out distance, out _);
}
