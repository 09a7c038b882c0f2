using Framework.Assets;
using Framework.Combat;
using Framework.World;
using Game.Data;

namespace Game.Screens;

/// <summary>Finds what the skills of a tower do.</summary>
internal static class TowerSkills
{
    /// <summary>All but the best one, which screens show apart. Those that the tower has just got with its level are new.</summary>
    public static List<SkillDescription> Describe(CardDataManager cards, BuildDescription tower) =>
    [
        .. from skill in cards.GetSkillInfoList(tower.TowerKey)
           where skill is { IsSuper: false }
           select new SkillDescription
           {
               Icon = skill.IconAssets.AssetGuid(),
               Desc = cards.GetSkillNumberDesc(tower.TowerKey, skill.Id, false),
               IsNew = skill.UnlockStar == (int)tower.TaragetLevel,
           },
    ];
}
