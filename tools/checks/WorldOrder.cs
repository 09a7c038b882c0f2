/*
 * Compares each system of a world with those after it, and reports it if SystemOrder puts it
 * behind any of them. In the order A, B, where A belongs behind B, the message stands at A and
 * names B.
 */
using Framework.World;

namespace Tools;

/// <summary>The systems of a world stand in the order that their wrappers ask for.</summary>
public sealed class WorldOrder : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content) =>
        from source in content.Assets
        where source.Asset is CombatWorldAsset
        let systems = source.Records.FindAll(item => item.Record is ICombatSystemWrapper)
        from index in Enumerable.Range(0, systems.Count)
        let system = systems[index].Record.GetType()
        let missed = systems.Skip(index + 1).Select(later => later.Record.GetType()).Where(later => SystemOrder.IsBehind(system, later))
        where missed.Any()
        select systems[index].Place.Error($"{system.Name} belongs behind {string.Join(", ", missed.Select(later => later.Name))}").Message;
}
