using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Selects open tasks that the player can work on: the needed button is unlocked, and he owns the needed card.</summary>
public class TaskUnlockFilter(CardDataManager cards, TaskMainDBModelGen tasks) : IDataFilter<TaskInfo>
{
    public bool Pass(TaskInfo data)
    {
        if (data is not { Unlock: true, IsComplete: false } || tasks.GetData(data.Key) is not { } row)
            return false;
        return (TaskType)row.TaskType switch
        {
            TaskType.BuildCount => CityMainUIView.HasFunction(CityOperationFunctionStatus.BuildFunction),
            TaskType.CardUpgradeLevel => cards[row.GetTaskParam()[0]] is { PlayerData.HaveCard: true },
            _ => true,
        };
    }
}
