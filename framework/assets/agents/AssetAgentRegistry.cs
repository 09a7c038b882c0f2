using Engine.Objects;

namespace Framework.Assets;

/// <summary>Knows which agent handed out an object, so that whoever holds it can give it back.</summary>
public class AssetAgentRegistry
{
    private readonly Dictionary<int, IAssetAgent> Obj_Role = new(512);

    public static AssetAgentRegistry Instance { get; } = new();

    public void RegistRes(EngineObject? thing, IAssetAgent agent)
    {
        if (thing is not null)
            Obj_Role[thing.InstanceId] = agent;
    }

    public void UnRegistRes(EngineObject? thing)
    {
        if (thing is not null)
            Obj_Role.Remove(thing.InstanceId);
    }

    public IAssetAgent? GetRoleByRes(int id) => Obj_Role.GetValueOrDefault(id);
}
