namespace Game.Screens;

public enum RobotFormationState { Idle, Busy }

/// <summary>A robot, with the address of its picture.</summary>
public record RobotFormationListItem(string IconPath, RobotFormationState State);

/// <summary>A robot in a list, which shows whether it is busy.</summary>
public class RobotFormationListItemBusiness : RobotFormationListItemBusinessBase<RobotFormationListItem>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        if (data == null)
            throw new Exception("空数据");
        m_Icon.Asset = data.IconPath;
        m_State.Text = $"<color={(data.State == RobotFormationState.Idle ? "green" : "red")}>{data.State}</color>";
    }
}
