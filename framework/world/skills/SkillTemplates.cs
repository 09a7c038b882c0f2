using Engine.Entities;
using Engine.Memory;

namespace Framework.World;

/// <summary>A compiled skill.</summary>
public struct SkillTemplate
{
    /// <summary>The id of the skill's routine.</summary>
    public int Id;

    /// <summary>The index in the list of templates.</summary>
    public int Index;
    public NativeRoutineData Static;
}

/// <summary>The skills that a world has compiled so far, and the conditions for launching them. Copies share the same memory.</summary>
public unsafe struct SkillTemplateManager : IEntityComponent
{
    private const int ActionsPerSkill = 16;

    /// <summary>The indexes of the templates by the ids of their routines.</summary>
    internal ParallelHashMap<int, int> _idIndex;

    /// <summary>The slots of the compiled conditions by their ids.</summary>
    internal ParallelHashMap<int, IndexScope> _conditionsMap;
    internal UnmanagedList<SkillTemplate> _templates;

    /// <summary>The actions of all skills and conditions.</summary>
    public UnmanagedList<NativeAction> Actions;

    public SkillTemplateManager(int capacity)
    {
        _idIndex = new(capacity, AllocatorKind.Persistent);
        _conditionsMap = new(capacity, AllocatorKind.Persistent);
        _templates = new(capacity, AllocatorKind.Persistent);
        Actions = new(ActionsPerSkill * capacity, AllocatorKind.Persistent);
    }

    /// <summary>The templates. The view is valid until another one is added.</summary>
    public readonly UnmanagedView<SkillTemplate> NativeArray => _templates.AsArray();

    public readonly SkillTemplate this[int index] => *_templates[index];

    public void Destroy()
    {
        _idIndex.Dispose();
        _conditionsMap.Dispose();
        _templates.Dispose();
        Actions.Dispose();
    }
}
