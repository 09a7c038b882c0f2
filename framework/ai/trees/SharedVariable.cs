using Engine.Content;

namespace Framework.Ai;

/// <summary>
/// A value that the tasks of a tree share. Content writes it among the variables of the tree, with a "$key", and names it by "$ref" in
/// the tasks; a task whose value is nobody else's has one of its own.
/// </summary>
[Authored]
public abstract class SharedVariable
{
    /// <summary>By which code finds it on the tree.</summary>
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
