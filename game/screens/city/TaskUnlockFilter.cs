using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>The open tasks that the player can work on: he has the button that they need, and the card.</summary>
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
