using Engine.Entities;
using Framework.World;

namespace Game.Modes;

// This part decides when the fight starts and when it is lost.
public unsafe partial class CombatMapMainSystem
{
    /// <summary>
    /// The seconds from the first tick to the fight, during which the screen opens. If that takes longer, or people still talk, the world
    /// waits. The fight therefore always starts in the same tick, and can always end the same way.
    /// </summary>
    private const float Opening = 3;

    /// <summary>The tick in which the first enemies were allowed to come; 0 before that.</summary>
    private int _begun;

    /// <summary>The kinds of enemies so far, in the order of their appearance.</summary>
    public List<int> EnemyKinds { get; } = [];

    /// <summary>The boss who came last. Others of his kind don't count.</summary>
    public Entity Boss { get; private set; }

    /// <summary>The seconds since the first enemies were allowed to come.</summary>
    public float FightTime => _begun == 0 ? 0 : (Time.Frame - _begun) * Tick.Delta;

    /// <summary>The player's cards; null until the player's entity exists.</summary>
    public Hand? Hand { get; private set; }

    /// <summary>The player's units that stood in the last tick.</summary>
    internal IEnumerable<Entity> Standing => _defenders!.Standing.Values;

    /// <summary>The building that the player defends; empty until it stands.</summary>
    public Entity Bastion { get; private set; }

    /// <summary>The distance up to which the light of the bastion strikes enemies, in units; 0 without a bastion.</summary>
    public float LightReach =>
        Nodes.TryGet(Bastion, out var bastion, EntityRequireLevel.MustAlive)
            && Nodes.TryGet(EntityNode.GetFirstFilterChild(bastion, CommonFilterUtil.SkillInteractFilter), out var light,
                EntityRequireLevel.NotDispose)
            ? Accessor.GetNumber(light)->Value.Range
            : 0;

    /// <summary>Whether the screen is open.</summary>
    public bool IsOpen { get; private set; }

    /// <summary>Whether the fight waits until people have talked.</summary>
    public bool IsHeld
    {
        get;
        set
        {
            field = value;
            GoOn();
        }
    }

    /// <summary>Whether the bastion exists and has health left.</summary>
    public bool IsBastionStanding =>
        Nodes.TryGet(Bastion, out var node, EntityRequireLevel.MustAlive) && Accessor.GetResources(node)->Hp > 0;

    /// <summary>Whether the bastion has stood, and does so no more.</summary>
    private bool HasBastionFallen => Bastion != Entity.Null && !IsBastionStanding;

    /// <summary>Tells the level that the screen is open. The fight starts when its tick has come.</summary>
    public void BeginCombat()
    {
        IsOpen = true;
        GoOn();
    }

    /// <summary>Ends the level after its result. All units stop, while animations and effects go on.</summary>
    public void End()
    {
        World.SetSingleton(new CombatMapMainComponent(CombatStatus.End));
        World.SetSingleton(new SpeedNumberComponent(EntityNumberTypes.Speed, 0));
        World.SetSystemsEnabled(SystemTagMask.AiSystem | SystemTagMask.SkillPassiveProcessor, false);
    }

    private void GoOn()
    {
        if (IsOpen && !IsHeld)
            World.Resume(this);
    }

    private void WaitForOpening()
    {
        var first = Tick.Convert2Frame(Opening);
        var isReady = IsOpen && !IsHeld;
        if (!isReady && Time.Frame >= first - 1)
            World.Stop(this);
        if (!isReady || Time.Frame < first)
            return;
        Hand?.Deal();
        World.SetSingleton(new CombatMapMainComponent(CombatStatus.Combat));
    }

    private void WatchBastion()
    {
        _wounds?.Update();
        if (Bastion == Entity.Null)
            FindBastion();
        else if (Status == CombatStatus.Combat && HasBastionFallen)
        {
            CloseGates();
            World.SetSingleton(new CombatMapMainComponent(CombatStatus.Failed));
        }
    }

    private void FindBastion()
    {
        foreach (var body in new FoundEntities(_activeBodies))
        {
            if (!Nodes.TryGet(body, out var node, EntityRequireLevel.MustAlive) || !CommonFilterUtil.BaseFilter.Have(node->Classify))
                continue;
            Bastion = body;
            return;
        }
    }

    private void RecordEnemyKinds()
    {
        if (!World.Values->Events.ReadEvents(SystemEventType.EntityBirth, out var births))
            return;
        for (var i = 0; i < births.Count; i++)
        {
            if (!Nodes.TryGet(births[i]->Entity, out var node, EntityRequireLevel.NotNull) || node->Classify.Camp != EntityCamp.CampB)
                continue;
            if (EnemyKinds.Contains(node->Id))
                continue;
            EnemyKinds.Add(node->Id);
            if (CommonFilterUtil.BossFilter.Have(node->Classify))
                Boss = node->Entity;
        }
    }
}
