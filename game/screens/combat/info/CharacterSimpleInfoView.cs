/*
 * Fills a small panel with a unit's name, icon, health and numbers, taken from the HeroSkillInfo
 * passed as parameter. OnStart and Refresh both go through Begin, which resets the cached state,
 * sets the fixed parts and runs Update once. Update reads the unit from its world, rewrites the
 * health when it has changed, fills the list of numbers once, and closes the panel when the unit
 * can't be read. CharacterPropertyItemBusiness draws the rows of that list.
 */
using System.Globalization;
using Engine.Canvas;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Framework.World;
using Game.Data;
using Game.Modes;

namespace Game.Screens;

public enum PropertyType { Attack, AttackTime, FuryTime }

/// <summary>A number of a unit, formatted for display.</summary>
public record PropertyInfo(PropertyType Types, string PropertyNumber);

/// <summary>Shows the name, the health and the numbers of a unit. It closes when the unit dies.</summary>
public unsafe class CharacterSimpleInfoView : CharacterSimpleInfoViewBase, IUpdate, IVMRefresh
{
    private HeroSkillInfo? _info;

    /// <summary>Whether the numbers were shown. Only the health is updated after that.</summary>
    private bool _propertyShow;

    /// <summary>
    /// The health as last written. Null equals no pair, so the next ShowLife writes whatever it
    /// gets.
    /// </summary>
    private (int Life, float Most)? _shownLife;

    public override object MakeExample(RunnableNode context)
    {
        var card = context.Require<CardBaseInfoDBModelGen>().GetData(2001)!;
        return new HeroSkillInfo
        {
            HeroInfo = new() { Name = card.Name, Quality = card.Quality, Icon = card.IconAssets },
            HeroHealth = new() { Hp = 360 },
            HeroNumber = new(new() { MAX_HP = 500, Attack = 42, AttackTime = 0.8f }),
        };
    }

    public override void OnStart()
    {
        base.OnStart();
        Begin(Parameter as HeroSkillInfo);
    }

    /// <summary>
    /// A missing parameter throws here, whereas in OnStart it leaves _info null and the next Update
    /// closes the panel.
    /// </summary>
    public void Refresh() => Begin(Parameter as HeroSkillInfo ?? throw new Exception("空数据"));

    public void Update()
    {
        if (_info?.HeroInfo == null || !TryReadUnit(_info, out var isBuilding))
        {
            Handle!.Close();
            return;
        }
        m_CharacterHPContainer.Active = !isBuilding;
        m_NoneIcon.Active = isBuilding;
        if (!isBuilding)
            ShowLife((int)_info.HeroHealth.Hp, _info.HeroNumber.Value.MAX_HP);
        if (_propertyShow)
            return;
        _propertyShow = true;
        m_CharacterPropertyList.Datacontext = ReadProperties(_info, isBuilding);
        LayoutPass.RebuildNow(m_AdaptBg.Transform!);
    }

    private void Begin(HeroSkillInfo? info)
    {
        _info = info;
        _propertyShow = false;
        _shownLife = null;
        if (info?.HeroInfo is not { } unit)
            return;
        m_Name.Text = unit.Name;
        m_CharacterIcon.Asset = unit.Icon.AssetGuid();
        m_CharacterQualityIcon.Asset = Context.Require<CommonResManger>().Get("PropertyInfo", $"Quality_{unit.Quality}");
        // Otherwise the first frame would lack the numbers.
        Update();
    }

    /// <summary>Reads the unit's numbers anew. False if it has died.</summary>
    private static bool TryReadUnit(HeroSkillInfo info, out bool isBuilding)
    {
        isBuilding = false;
        // Without a world the numbers in the parameter stand as given, and the unit doesn't count
        // as a building, so its health is shown.
        if (info.World == null)
            return true;
        if (!info.World.Values->Nodes.TryGet(info.Master, out var unit, EntityRequireLevel.MustAlive))
            return false;
        isBuilding = CommonFilterUtil.BuildFilter.Have(unit->Classify);
        // Stored in the parameter object itself, from which ShowLife and ReadProperties then take
        // the numbers.
        info.HeroHealth = info.World.EntityManager.Get<EntityResources>(unit->Entity);
        info.HeroNumber = info.World.EntityManager.Get<EntityNumber>(unit->Entity);
        return true;
    }

    private void ShowLife(int life, float most)
    {
        if (_shownLife == (life, most))
            return;
        _shownLife = (life, most);
        m_CharacterHPNumber.Text = string.Create(CultureInfo.InvariantCulture, $"{life}/{most}");
        // The maximum is a float, so the division keeps its fraction: 360 of 500 gives 0.72. A
        // maximum of 0 gives 0 instead of a division by zero.
        m_CharacterHPIcon.Progress = most > 0 ? life / most : 0;
    }

    private static List<PropertyInfo> ReadProperties(HeroSkillInfo info, bool isBuilding)
    {
        var numbers = info.HeroNumber.Value;
        var rows = new List<PropertyInfo>(3)
        {
            new(PropertyType.Attack, Format(numbers.Attack)),
            new(PropertyType.AttackTime, Format(numbers.AttackTime)),
        };
        // Only a building read from a world gets this third row, and only if it has a fury skill
        // with a description.
        if (isBuilding && info.FurySkill.NotNull && info.SkillInfo is { } skill)
            rows.Add(new(PropertyType.FuryTime, skill.CoolDownTime.ToString(CultureInfo.InvariantCulture)));
        return rows;
    }

    /// <summary>
    /// The decimal point doesn't depend on the system's language: 0.8 gives "0.8", while exactly 0
    /// gives "None".
    /// </summary>
    private static string Format(float number) => number == 0 ? "None" : number.ToString(CultureInfo.InvariantCulture);
}

public class CharacterPropertyItemBusiness : CharacterPropertyItemBusinessBase<PropertyInfo>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Number.Text = data!.PropertyNumber;
        m_Icon.Asset = Context!.Require<CommonResManger>().Get("PropertyInfo", $"{data.Types}");
    }
}
