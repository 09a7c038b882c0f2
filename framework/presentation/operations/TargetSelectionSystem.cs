using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Combat;
using Framework.Map;
using Framework.World;

namespace Framework.Presentation;

/// <summary>An entity under the pointer.</summary>
public struct SelectionTarget
{
    /// <summary>The entity, or none.</summary>
    public Entity Entity;
    public float3 Position;

    /// <summary>The distance along the ray.</summary>
    public float Distance;

    public static SelectionTarget Empty => new() { Distance = float.MaxValue };
}

[Flags]
public enum SelectionRequestOptions
{
    /// <summary>Marks all bodies that are possible targets.</summary>
    MarkCandidate = 1,
    MarkSelected = 2,
}

/// <summary>A search for the entity under the pointer, with its result.</summary>
public unsafe struct SelectionRequest
{
    public SelectionRequestStatus Status;

    /// <summary>The entity from whose point of view the filter is applied.</summary>
    public EntityNode* Master;
    public EntityFilterCombination Filter;
    public ActorStatusMask StatusFilter;
    public SelectionRequestOptions Options;
    public float MaxDistance;

    /// <summary>The ray from the camera through the pointer.</summary>
    public Ray Ray;
    public Ray Last;

    /// <summary>The nearest entity of the last complete search.</summary>
    public SelectionTarget Result;

    /// <summary>The nearest entity so far in the running search.</summary>
    public SelectionTarget Checking;

    /// <summary>Whether the found body is marked.</summary>
    public bool SelectIfHit;

    public readonly bool HasOptions(SelectionRequestOptions options) => (Options & options) != 0;

    public void UpdateResult()
    {
        Result = Checking;
        Checking = SelectionTarget.Empty;
    }

    /// <summary>Takes over a body if it is nearer than all before.</summary>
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

/// <summary>Finds the nearest body under the pointer that passes a filter, in every frame.</summary>
public unsafe class TargetSelectionSystem : CombatSystem<PointerSelectionSystemWrapper>, IInputUpdate
{
    private EntityQuery _bodies;
    private PlacementHandles _placement;
    private ComponentHandle<MiniPhysicsBody> _shapes;
    private ComponentHandle<ActorStatusComponent> _statuses;

    /// <summary>The request, whose address never changes.</summary>
    public SelectionRequest* Request { get; private set; }

    public SelectionRequest* BeginSelector(
        Ray ray, EntityNode* master, in EntityFilterCombination filter, float maxDistance, bool selectIfHit)
    {
        Request->Begin(ray, master, filter, maxDistance, selectIfHit);
        return Request;
    }

    /// <summary>Sets the ray of the pointer.</summary>
    public void UpdateSelector(Ray ray) => Request->Ray = ray;

    /// <summary>Ends the search. One more update removes the mark from the found body.</summary>
    public void EndSelector()
    {
        Request->Status = SelectionRequestStatus.Stopping;
        Request->SelectIfHit = false;
    }

    /// <summary>Searches once and at once, without changing the running search.</summary>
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

/// <summary>Finds the nearest body on the ray. It must run on one worker.</summary>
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

    /// <summary>The shape for the pointer: a sphere with the height of the body.</summary>
    private static PhysicsShape Grasp(PhysicsShape shape)
    {
        shape.Type = PhysicsShapeType.Sphere;
        shape.Values = new(shape.Values.Y);
        return shape;
    }

    private bool Meets(in CollisionBody body, out float distance) =>
        RayCaster.CastAll(request->Ray, body, request->MaxDistance, out _, out distance, out _);
}
