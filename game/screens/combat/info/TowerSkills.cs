using Framework.Assets;
using Framework.Combat;
using Framework.World;
using Game.Data;

namespace Game.Screens;

internal static class TowerSkills
{
    /// <summary>
    /// Describes all skills of a tower except the best one, which screens show separately. Skills that come with the tower's current level
    /// are marked as new.
    /// </summary>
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
