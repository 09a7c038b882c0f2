using System.Runtime.InteropServices;
using Engine.Content;
using Framework.Assets;
using Framework.Base;

namespace Framework.World;

/// <summary>The initial values on an entity's blackboard, one after another from the first slot on.</summary>
[Authored]
public class VariableSheet
{
    public VariableList Variables = [];
}

public class VariableList : PolySerializedList<VariableDefinition>;

/// <summary>An initial value on an entity's blackboard. Its key, index and writable flag are only notes for authors.</summary>
[Authored]
public abstract class VariableDefinition
{
    public string Key = "";
    public int Index;
    public bool Writable;

    /// <summary>The number of slots that the value takes.</summary>
    public int Dimension => GetValue().Length / sizeof(int);

    /// <summary>The bytes of the value.</summary>
    public abstract ReadOnlySpan<byte> GetValue();
}

public abstract class VariableDefinition<T> : VariableDefinition where T : unmanaged
{
    public T Value;

    public override ReadOnlySpan<byte> GetValue() => MemoryMarshal.AsBytes(new ReadOnlySpan<T>(ref Value));
}

public class VariableDefinitionInt : VariableDefinition<int>;

public class VariableDefinitionFloat : VariableDefinition<float>;

public class VariableDefinitionVector2 : VariableDefinition<float2>;

public class VariableDefinitionVector3 : VariableDefinition<float3>;

public class VariableDefinitionVector4 : VariableDefinition<float4>;

public class VariableDefinitionQuaternion : VariableDefinition<Quaternion>;

/// <summary>The id of a kind of entity; 0 for none.</summary>
public class VariableDefinitionEntityAsset : VariableDefinition, IAssetCollector
{
    public EntityDataAssetReference? Value;
    private int __id;

    public override ReadOnlySpan<byte> GetValue()
    {
        __id = Value.GetAssetIdentity();
        return MemoryMarshal.AsBytes(new ReadOnlySpan<int>(ref __id));
    }

    public void CollectAssets(List<AssetReference> assets)
    {
        if (Value.NotNull())
            assets.Add(Value);
    }
}
