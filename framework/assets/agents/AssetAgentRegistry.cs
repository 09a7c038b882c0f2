using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

/// <summary>Knows which agents handed out an object, so that whoever holds it can give it back.</summary>
public class AssetAgentRegistry
{
    /// <summary>An asset that is asked for by its address and by its GUID has an agent for each.</summary>
    private readonly Dictionary<int, List<IAssetAgent>> Obj_Role = new(512);

    public static AssetAgentRegistry Instance { get; } = new();

    public void RegistRes(EngineObject? thing, IAssetAgent agent)
    {
        if (thing is null)
            return;
        if (!Obj_Role.TryGetValue(thing.InstanceId, out var agents))
            Obj_Role.Add(thing.InstanceId, agents = new(1));
        agents.Add(agent);
    }

    public void UnRegistRes(EngineObject? thing, IAssetAgent agent)
    {
        if (thing is not null && Obj_Role.TryGetValue(thing.InstanceId, out var agents) && agents.Remove(agent) && agents.Count == 0)
            Obj_Role.Remove(thing.InstanceId);
    }

    /// <summary>The agent from which this owner has the object; any other where he has it from none, and null where nobody has.</summary>
    public IAssetAgent? GetRoleByRes(int id, ReuseProxy<IAssetAgent, string, Type> owner)
    {
        if (!Obj_Role.TryGetValue(id, out var agents))
            return null;
        foreach (var agent in agents)
        {
            if (owner.Holds(agent))
                return agent;
        }
        return agents[0];
    }
}
