/*
 * Turns a task's type and parameters into the screen or building where the player can go on with
 * it. Go picks the target. Building tasks pass through GoToBuilding, which may divert to a
 * technology, and GoToInstitute opens the technology tree only if the institute exists and is in
 * its normal state. A target given to tasks.AddGoto is recorded before the screen opens.
 */
using Framework.Ui;
using Framework.World;
using Game.Data;

namespace Game.Screens;

/// <summary>Opens the screen in which a task can be done, or moves the view to its building.</summary>
internal readonly unsafe struct TaskJump(CityMainUIView city, TaskDataManager tasks)
{
    private const int Institute = (int)BuildTypeId.Institute;

    public void Go(TaskType type, List<int> parameters)
    {
        // Read for each type, even for those that don't use it, so an empty list throws here.
        // BuildUpgradeLevel needs a second parameter as well.
        var first = parameters[0];
        switch (type)
        {
            case TaskType.BuildUpgradeLevel:
                GoToBuilding(first, tasks.FindBuildToLevel(first, parameters[1]));
                break;
            // The first parameter is no building type here, so the type comes from the building
            // found. If none is found, the guard fails and the next case opens the catalogue.
            case TaskType.BuildUpgradeLevelWithCount when tasks.FindBuildNealyLevel(first) is var building && building != null:
                GoToBuilding(building->TypeId, building);
                break;
            // All buildings have the level, but there are too few of them.
            case TaskType.BuildUpgradeLevelWithCount:
                UIHelper.Show(city.Context, UIDefines.CityBuildPanel, city);
                break;
            // Leads to the institute only if the limit check isn't done and an unstudied
            // technology has this type as its NewHouseId. If either fails, the next case opens the
            // catalogue.
            case TaskType.BuildCount when !Buildings.CheckLimit(first).IsDone
                && FindStudy(study => study.NewHouseId == first) is { } study:
                GoToInstitute(TaskType.StudyTechnologyWithId, study.Id);
                break;
            case TaskType.BuildCount:
                tasks.AddGoto(type, first);
                UIHelper.Show(city.Context, UIDefines.CityBuildPanel, city);
                break;
            case TaskType.CardUpgradeLevel:
                ShowCard(first);
                break;
            case TaskType.CardUpgradeLevelWithCount or TaskType.UnlockCardCount or TaskType.UnlockCardCountWithQuality:
                UIHelper.Show(city.Context, UIDefines.NewCardFormationPanel);
                break;
            case TaskType.CardSkillLevelWithCount:
                tasks.FindSkillNearlyLevel(first, out var card, out var skill);
                // A card of -1 means that none was found: no target is recorded, but ShowCard
                // still opens the screen of all cards.
                if (card != -1)
                    tasks.AddGoto(type, card, skill);
                ShowCard(card);
                break;
            case TaskType.PassGateWithId:
                city.Context.Require<LevelDataManger>().OpenLevelMap(first);
                break;
            case TaskType.PassGateCount:
                city.Context.Require<LevelDataManger>().OpenLevelMap();
                break;
            case TaskType.StudyTechnologyWithId or TaskType.StudyTechnologyCount:
                GoToInstitute(type, first);
                break;
        }
    }

    private CityBuildingDataManager Buildings => city.Context.Require<CityBuildingDataManager>();

    /// <summary>The first such technology that the player hasn't studied, or null.</summary>
    private TechnologyTreeEntityGen? FindStudy(Predicate<TechnologyTreeEntityGen> isWanted)
    {
        var studied = city.Context.Require<TechnologyDataManager>();
        return city.Context.Require<TechnologyTreeDBModelGen>().Values
            .Find(study => isWanted(study) && !studied.GetTechnologyPassInfo(study.Id));
    }

    /// <summary>Shows a building of the type, the technology that lets it rise further, or the repair of its ruin.</summary>
    private void GoToBuilding(int type, EntityNode* building)
    {
        // With a limit of 5, a building of level 5 leads to the unstudied technology that has this
        // type as its UpgradeHouseID. At level 4, or without such a technology, the view moves to
        // the building itself.
        if (building != null && BuildingIds.LevelOf(building->Id) >= Buildings.GetBuildLevelLimit(type)
            && FindStudy(study => study.UpgradeHouseID == type) is { } study)
        {
            GoToInstitute(TaskType.StudyTechnologyWithId, study.Id);
            return;
        }
        if (building != null)
        {
            city.ShowInMiddle(building);
            return;
        }
        // Without a standing building, the first ruin of the type is the target. Entries whose
        // entity can't be found, or is of another type, are skipped.
        var nodes = city.CityMainSystem.World.Values->Nodes;
        foreach (var ruin in city.CityMainSystem.DestroyedBuilds.AsSpan())
        {
            if (!nodes.TryGet(ruin.Entity, out var node, EntityRequireLevel.NotDispose) || node->TypeId != type)
                continue;
            // The repair has already begun.
            if (!ruin.Enable)
            {
                city.ShowInMiddle(node);
                return;
            }
            // A lambda in a struct can't capture the struct's constructor parameters, so the
            // screen is copied to a local for the callback.
            var screen = city;
            var item = city.GetBuildingSelectedItem(node);
            city.MoveCameraView(node, () => screen.Describe(item, CityBuildInfoMountMode.Repair));
            return;
        }
        TellMissing(type);
    }

    private void GoToInstitute(TaskType type, int technology)
    {
        // Must be checked for null before its construction state is read through the pointer.
        var institute = tasks.FindBuildWithId(Institute);
        if (institute == null)
        {
            TellMissing(Institute);
            return;
        }
        var state = city.CityMainSystem.World.Values->Accessor.Get<ConstructionState>(institute)->StateType;
        if (state != ConstructionStateType.Normal)
        {
            // Finished work still has to be taken over there.
            city.ShowInMiddle(institute);
            if (state == ConstructionStateType.UnderConstruction)
                city.CommonTipManger.ShowTip(TipIds.UnderConstruction);
            return;
        }
        // A StudyTechnologyCount task has no single technology as its target, so its parameter
        // isn't recorded.
        if (type == TaskType.StudyTechnologyWithId)
            tasks.AddGoto(type, technology);
        UIHelper.Show(city.Context, UIDefines.TechnologyTree, city.GetBuildingSelectedItem(institute));
    }

    /// <summary>Opens a card's screen over that of all cards, so that closing it leads there.</summary>
    private void ShowCard(int id)
    {
        UIHelper.Show(city.Context, UIDefines.NewCardFormationPanel);
        // Without such a card only the screen of all cards stays open.
        if (tasks.CardDataManager[id] is { } card)
            UIHelper.Show(city.Context, UIDefines.CardDescriptionPanel, card);
    }

    /// <summary>
    /// A type without a row gives an empty name, so the tip still appears.
    /// </summary>
    private void TellMissing(int type) => city.CommonTipManger.ShowTip(
        TipIds.BuildingMissing, [city.Context.Require<CityBuildBaseInfoDBModelGen>().GetData(type)?.Name ?? ""]);
}
