/*
 * Copies a single value from an entity to the blackboard, with one generic action shared by all
 * the reads. Each read is a struct that supplies only a static Read method; EntityReadAction
 * resolves the entity, calls that method and stores what it returns. A small wrapper class then
 * binds each read to its value type. The angle and forward reads build on the plain rotation and
 * facing reads, so a change to those reaches them as well. A new value needs only a new read
 * struct and its wrapper.
 */
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

/// <summary>A value that an action reads from an entity.</summary>
public unsafe interface IEntityRead<T> where T : unmanaged
{
    /// <summary>
    /// Being static, this is called on the type argument itself, so a read struct is never
    /// instantiated and can't carry settings of its own.
    /// </summary>
    static abstract T Read(EntityAccessor accessor, EntityNode* entity);
}

/// <summary>Reads a value from an entity and writes it to a blackboard.</summary>
public unsafe struct EntityReadAction<TRead, T> : INativeAction where TRead : unmanaged, IEntityRead<T> where T : unmanaged
{
    public Variable<EntitySelector> Entity;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // T comes from the read, so the value is stored in exactly the type that Read returns,
        // without a conversion.
        call.Set(Write, TRead.Read(call.Accessor, call.GetEntity(Entity)));
        return NativeActionNodeReturn.Succeed;
    }
}

public abstract partial class EntityReadWrapper<TRead, T> : NativeInstantWrapper<EntityReadAction<TRead, T>>
    where TRead : unmanaged, IEntityRead<T> where T : unmanaged
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    /// <summary>
    /// Shares T with the read, which keeps the blackboard index and the written value of the same
    /// type.
    /// </summary>
    public BlackboardIndex<T> Write;
}

public unsafe struct GetEntityIdAction : IEntityRead<int>
{
    public static int Read(EntityAccessor accessor, EntityNode* entity) => entity->Id;
}

/// <summary>
/// The type argument must repeat the one in the struct's IEntityRead, otherwise the constraint on
/// TRead stops the build.
/// </summary>
public class SkillGetEntityIdAction : EntityReadWrapper<GetEntityIdAction, int>;

public unsafe struct GetEntityLevelAction : IEntityRead<int>
{
    public static int Read(EntityAccessor accessor, EntityNode* entity) => accessor.GetLevel(entity)->Value;
}

public class SkillGetEntityLevelAction : EntityReadWrapper<GetEntityLevelAction, int>;

public unsafe struct GetPositionAction : IEntityRead<float3>
{
    public static float3 Read(EntityAccessor accessor, EntityNode* entity) => accessor.GetTranslation(entity)->Value;
}

public class SkillGetPositionAction : EntityReadWrapper<GetPositionAction, float3>;

/// <summary>Reads the velocity: the direction, with the speed as w.</summary>
public unsafe struct GetVelocityAction : IEntityRead<float4>
{
    /// <summary>
    /// The four components are passed on as stored. A direction of (0, 0, 1) with speed 5 gives (0,
    /// 0, 1, 5), so a user must multiply the first three by w to get the distance per unit of time.
    /// </summary>
    public static float4 Read(EntityAccessor accessor, EntityNode* entity) => accessor.GetVelocity(entity)->Value;
}

public class SkillGetVelocityAction : EntityReadWrapper<GetVelocityAction, float4>;

public unsafe struct GetRotationAction : IEntityRead<Quaternion>
{
    public static Quaternion Read(EntityAccessor accessor, EntityNode* entity) => accessor.GetRotation(entity)->Value;
}

public class SkillGetRotationAction : EntityReadWrapper<GetRotationAction, Quaternion>;

/// <summary>Reads the rotation as angles in degrees.</summary>
public unsafe struct GetRotationEulerAction : IEntityRead<float3>
{
    /// <summary>
    /// Starts from the same quaternion as GetRotationAction, so both describe one orientation in
    /// different forms.
    /// </summary>
    public static float3 Read(EntityAccessor accessor, EntityNode* entity) =>
        Mathematics.ToEuler(GetRotationAction.Read(accessor, entity));
}

public class SkillGetEulerAction : EntityReadWrapper<GetRotationEulerAction, float3>;

public unsafe struct GetRotationForwardAction : IEntityRead<float3>
{
    /// <summary>
    /// Turns the local Z axis by the entity's rotation. The identity rotation gives (0, 0, 1), and
    /// a unit quaternion keeps the length at 1.
    /// </summary>
    public static float3 Read(EntityAccessor accessor, EntityNode* entity) =>
        Mathematics.Rotate(GetRotationAction.Read(accessor, entity), float3.UnitZ);
}

public class SkillGetRotationForwardAction : EntityReadWrapper<GetRotationForwardAction, float3>;

/// <summary>Reads the rotation of the head or weapon.</summary>
public unsafe struct GetFacingAction : IEntityRead<Quaternion>
{
    public static Quaternion Read(EntityAccessor accessor, EntityNode* entity) => accessor.GetFacing(entity)->Value;
}

public class SkillGetFacingAction : EntityReadWrapper<GetFacingAction, Quaternion>;

/// <summary>Reads the rotation of the head or weapon as angles in degrees.</summary>
public unsafe struct GetFacingEulerAction : IEntityRead<float3>
{
    public static float3 Read(EntityAccessor accessor, EntityNode* entity) => Mathematics.ToEuler(GetFacingAction.Read(accessor, entity));
}

public class SkillGetFacingEulerAction : EntityReadWrapper<GetFacingEulerAction, float3>;

public unsafe struct GetFacingForwardAction : IEntityRead<float3>
{
    /// <summary>
    /// The same calculation as for the body's forward, but from the facing, so the two directions
    /// differ while the head or weapon is turned away from the body.
    /// </summary>
    public static float3 Read(EntityAccessor accessor, EntityNode* entity) =>
        Mathematics.Rotate(GetFacingAction.Read(accessor, entity), float3.UnitZ);
}

public class SkillGetFacingForwardAction : EntityReadWrapper<GetFacingForwardAction, float3>;
