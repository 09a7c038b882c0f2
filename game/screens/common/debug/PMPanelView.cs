using System.Globalization;
using Engine.Entities;
using Engine.Input;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Framework.World;
using Game.Modes;

namespace Game.Screens;

/// <summary>A line of the history of commands.</summary>
/// <param name="content">The visible text.</param>
/// <param name="history">The command that a tap writes into the input again; empty for errors.</param>
public record PMContentItemData(string content, string history);

/// <summary>
/// Runs debug commands. They consist of a word, a number or "all" for the entities that are meant, and up to three numbers, such as "item
/// 4001 100". The panel runs commands that only show something itself, and passes the others on to the world's system.
/// </summary>
public unsafe class PMPanelView : PMPanelViewBase, ILateUpdate
{
    private const string NothingWritten = "Command cannot be empty", NotUnderstood = "Command format error";
    private const string OnlyForAll = "该命令只支持全体实体，已自动修正", NoWorld = "现在没有可以调试的地方";
    private const string All = "all";
    private const int AllIds = -1;
    private const float ScrollSeconds = 0.2f;

    /// <summary>The monster that appears when a key is pressed, and its level.</summary>
    private const int KeyMonster = 3001, KeyMonsterLevel = 1;

    private static readonly PMType[] selfAction =
        [PMType.ShowSelectedArea, PMType.ShowCollisionArea, PMType.PassWave, PMType.RefreshSameTower];

    private static readonly EntityClassifyFilter RoleFilter =
        ClassifyHelper.GetClassifyFilter([new EntityTypeFilterSegment { Value = EntityTypeFilter.Character }]);
    private static readonly EntityClassifyFilter TriggerFilter =
        ClassifyHelper.GetClassifyFilter([new EntityTypeFilterSegment { Value = EntityTypeFilter.Trigger }]);

    private readonly List<PMContentItemData> contentList = [];
    private readonly List<PMSphere> _spheres = [];
    private readonly List<PMCylinder> _cylinders = [];

    private PMCommondManger _commands = null!;
    private PMCollision _shapes = null!;
    private EntityQuery _bodies;
    private bool showSelected, showCollision;

    /// <summary>The system that runs the commands; null if the screen is shown alone.</summary>
    private PMSystem? _system;

    /// <summary>The commands to run when the panel opens.</summary>
    public override object MakeExample(RunnableNode context) => new[] { "item 4001", "spheres 3001 1" };

    public override void OnStart()
    {
        base.OnStart();
        _system = Parameter as PMSystem;
        if (_system != null)
            _bodies = _system.World.EntitySystem.ActiveQueryRO<EntityClassify, MiniPhysicsBody>();
        _commands = Context.Require<PMCommondManger>();
        m_Commond.Active = false;
        m_pmList.Extra = m_tempList.Extra = this;
        m_pmList.Datacontext = contentList;
        var words = _commands.data._Commonds.Where(word => word.Enable);
        m_tempList.Datacontext = new List<PMCommondItem>([.. words, .. _commands.data._Shortcutkey]);
        foreach (var text in Parameter as string[] ?? [])
            Run(text);
    }

    public override void OnEnd()
    {
        _shapes.HideSphereList();
        _shapes.HideCylinderList();
        _system = null;
        base.OnEnd();
    }

    public void LateUpdate()
    {
        if (_system is not { World.runner.Started: true })
            return;
        FindBodies(_system.World.EntitySystem);
        _shapes.SetSphereShow(_spheres);
        _shapes.SetCylinderShow(_cylinders);
        if (!DebugKeys.WasPressed(Key.C))
            return;
        if (_system.FindFault(PMType.CreateMonster, KeyMonster, new(KeyMonsterLevel, 0, 0)) is { } fault)
            AddLine(fault, "");
        else
            _system.CreateMonster(KeyMonster, KeyMonsterLevel);
    }

    public void Write(string text) => m_Input.Text = text;

    /// <summary>Finds the panel that shows an item in one of its lists.</summary>
    internal static PMPanelView Find(AbstractItemBusiness item) =>
        item.GetExtra<PMPanelView>() ?? throw new Exception("技能列表未设置Extra");

    /// <summary>Runs a command. If that isn't possible, nothing changes, and the panel shows the reason.</summary>
    public void Run(string written)
    {
        var text = written.ToLowerInvariant();
        if ((Parse(text, out var type, out var id, out var value) ?? FindFault(type, id, value)) is { } fault)
        {
            AddLine(fault, "");
            return;
        }
        if (type is PMType.ShowCollisionArea or PMType.ShowSelectedArea && id != AllIds)
        {
            AddLine(OnlyForAll, "");
            id = AllIds;
        }
        if (type == PMType.ShowCollisionArea)
            showCollision = value.X != 0;
        else if (type == PMType.ShowSelectedArea)
            showSelected = value.X != 0;
        else if (!selfAction.Contains(type))
            _system!.AddCommond(type, id, value);
        AddLine($"{text}:{Describe(type, id)}", text);
        m_Input.Text = "";
        m_Commond.Active = !m_Commond.Active;
    }

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _shapes = m_pmCollision.Transform!.GetComponent<PMCollision>()!;
    }

    protected override void OnSendClick() => Run(m_Input.Text);

    protected override void OnMenuClick() => m_Commond.Active = !m_Commond.Active;

    protected override void OnCloseClick() => m_Commond.Active = false;

    /// <summary>Reads a command, and returns an error message, or null if it has the right form.</summary>
    private string? Parse(string text, out PMType type, out int id, out float3 value)
    {
        type = PMType.None;
        id = AllIds;
        value = default;
        if (text.Length == 0)
            return NothingWritten;
        var isRead = text.Split(' ') is [var word, var target, var numbers, ..]
            && _commands.TryGetCommondType(word, out type)
            && (target == All || int.TryParse(target, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out id))
            && TryRead(numbers.Split(','), ref value);
        return isRead ? null : NotUnderstood;
    }

    private static bool TryRead(string[] numbers, ref float3 value)
    {
        if (numbers.Length > 3)
            return false;
        for (var i = 0; i < numbers.Length; i++)
        {
            if (!float.TryParse(numbers[i], NumberStyles.Float, CultureInfo.InvariantCulture, out var number) || !float.IsFinite(number))
                return false;
            value[i] = number;
        }
        return true;
    }

    private string? FindFault(PMType type, int id, float3 value)
    {
        if (selfAction.Contains(type))
            return null;
        return _system == null ? NoWorld : _system.FindFault(type, id, value);
    }

    private string Describe(PMType type, int id) => _commands.GetCommondTip(type) + " 操作对象:"
        + (id == AllIds ? "所有适合实体" : (ConfigsManager.Instance[id] as EntityData)?.Name);

    private void AddLine(string content, string history)
    {
        contentList.Add(new(content, history));
        m_pmList.Datacontext = contentList;
        m_pmList.ScrollTo(contentList.Count - 1, ScrollSeconds);
    }

    /// <summary>Collects the shapes of all bodies, if they are to be shown.</summary>
    private void FindBodies(EntitySystemBusinessHelper entities)
    {
        _spheres.Clear();
        _cylinders.Clear();
        if (!showSelected && !showCollision)
            return;
        foreach (var body in new FoundEntities(_bodies))
        {
            if (!entities.Nodes.TryGet(body, out var node, EntityRequireLevel.NotDispose)
                || !RoleFilter.Have(node->Classify) && !TriggerFilter.Have(node->Classify))
                continue;
            var shape = entities.Accessor.Get<MiniPhysicsBody>(node)->Shape;
            var position = entities.Accessor.GetTranslation(node)->Value;
            var facing = entities.Accessor.Get<Facing>(node, safety: true) is var turn && turn != null ? turn->Value : Quaternion.Identity;
            if (showSelected)
                _spheres.Add(new(position, shape.offset, shape.Size.Y, facing));
            if (showCollision)
                _cylinders.Add(new(position, shape.offset, shape.Size.Y, shape.Size.X, facing));
        }
    }
}

/// <summary>A line of the history, whose command can be used again.</summary>
public class PMContentItemBusiness : PMContentItemBusinessBase<PMContentItemData>
{
    private PMPanelView _panel = null!;

    protected override void OnStart()
    {
        base.OnStart();
        _panel = PMPanelView.Find(this);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Content.Text = data!.content;
    }

    protected override void OnButtonClick() => _panel.Write(data!.history);
}

/// <summary>A button of the menu. It runs a complete command, or writes an example of one into the input.</summary>
public class ButtonBusiness : ButtonBusinessBase<PMCommondItem>
{
    private PMPanelView _panel = null!;

    protected override void OnStart()
    {
        base.OnStart();
        _panel = PMPanelView.Find(this);
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Text.Text = data!.Name;
    }

    protected override void OnButtonClick()
    {
        if (data is PMClickDictionary shortcut)
            _panel.Run(shortcut.Commond);
        else if (data is PMCommondDictionary word)
            _panel.Write(word.Template);
    }
}
