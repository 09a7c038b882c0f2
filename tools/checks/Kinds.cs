using Engine.Machine;
using Framework.Base;
using Framework.Combat;
using Framework.World;

namespace Tools;

/// <summary>Asks a world for an entity of every kind, so that one that can't be made is found by its file.</summary>
public sealed class Kinds : IContentCheck
{
    private readonly List<string> _logged = [];

    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var kinds = content.Assets.FindAll(source => source.Asset is EntityDataAsset { data: not null });
        if (kinds.Count == 0)
            return [];
        using var configs = new LoadedConfigs(content);
        var group = new Group
        {
            systems = { new EntityTemplateSystemWrapper { Capacity = 1 << 10 }, new CombatSpawnSystemWrapper { MaxCount = 1 << 16 } },
        };
        // Some kinds leave their skills there. Nobody uses them.
        var skills = new CombatSimulationGroupWrapper { systems = { new SkillSystemWrapper() } };
        var root = new Root();
        var world = new CombatWorld(1, new() { Name = "Kinds", groups = { group, skills } }, CombatRuntimeType.Normal);
        root.AddComponent(world);
        root.Initialize();

        var problems = new List<string>();
        ConsoleLog.Written += Note;
        foreach (var kind in kinds)
        {
            _logged.Clear();
            world.EntitySystem.Spawner.Spawn(kind.Id!.Value).Finish();
            group.Made!.Update();
            // What follows from that is no news.
            if (_logged.Count > 0)
                problems.Add($"{kind}: {_logged[0].Split('\n')[0]}");
        }
        ConsoleLog.Written -= Note;
        root.Destroy();
        return problems;
    }

    private void Note(LogLevel level, string text)
    {
        if (level >= LogLevel.Error)
            _logged.Add(text);
    }

    private sealed class Root : RunnableNode, IRootNode;

    /// <summary>A group of systems without a clock, so that it only ticks when the check says so.</summary>
    private sealed class Group : CombatSystemGroupWrapper
    {
        public CombatSystemGroup? Made { get; private set; }

        public override CombatSystemGroup Create() => Made = new CombatSimulationGroup { data = this };
    }
}
