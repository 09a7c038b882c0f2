using Engine.Content;

namespace Framework.Ai;

/// <summary>
/// A value that the tasks of a tree share. Content lists it among the tree's variables with a "$key", and tasks refer to it by "$ref". A
/// value that is written directly in a task belongs to that task alone.
/// </summary>
[Authored]
public abstract class SharedVariable
{
    /// <summary>The name by which code finds the variable.</summary>
    public string Name = "";

    public abstract object? GetValue();

    public abstract void SetValue(object? value);
}

public abstract class SharedVariable<T> : SharedVariable
{
    public T Value = default!;

    public override object? GetValue() => Value;

    public override void SetValue(object? value) => Value = (T)value!;
}

public class SharedInt : SharedVariable<int>;

public class SharedFloat : SharedVariable<float>;

public class SharedBool : SharedVariable<bool>;

public class SharedString : SharedVariable<string>
{
    public SharedString() => Value = "";
}

public class SharedVector2 : SharedVariable<float2>;

public class SharedVector3 : SharedVariable<float3>;

public class SharedVector4 : SharedVariable<float4>;

public class SharedQuaternion : SharedVariable<Quaternion>
{
    public SharedQuaternion() => Value = Quaternion.Identity;
}
