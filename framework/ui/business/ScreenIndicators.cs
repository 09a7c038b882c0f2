using Framework.Presentation;
using Framework.World;

namespace Framework.Ui;

/// <summary>The business of a screen that shows what the player aims.</summary>
public interface IIndicatorUI
{
    void SetUI(float3 position, Quaternion rotation, float3 scale);
    void SetVisible(bool visible);
}

/// <summary>An indicator that also shows where it leads to.</summary>
public interface IIndicatorUITarget
{
    void SetUITarget(float3 position, Quaternion rotation, float3 scale);
}

/// <summary>A screen that follows a point of the world while the player aims.</summary>
public class UIIndicator : IndicatorBase
{
    public string UIName = "";
    public IndicatorPointType StartPointType;
    public int Scale = 1;

    private IUiHandle? _uiNode;

    protected IUiBusiness? Business { get; private set; }

    public override void Start(FXSystem? system, OperationInputRequest request)
    {
        base.Start(system, request);
        if (system == null)
            return;
        if (UIName.Length == 0)
            throw new InvalidOperationException("空UIName！");
        var key = UIKey.GetKey(UIName) ?? throw new InvalidOperationException($"There is no screen named {UIName}.");
        _uiNode = UIHelper.Show(system.World.Context!, key, request);
        Business = (_uiNode as UiNode)?.VM;
    }

    public override void SetUIVisible(bool visible) => (Business as IIndicatorUI)?.SetVisible(visible);

    public override void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale) =>
        (Business as IIndicatorUI)?.SetUI(
            GetPosByType(StartPointType, position), GetRotationByType(StartPointType, rotation), new(Scale));

    public override void End()
    {
        _uiNode?.Close();
        _uiNode = null;
        Business = null;
    }
}

/// <summary>A screen that reaches from one point of the world to another.</summary>
public class UILinkIndicator : UIIndicator
{
    public IndicatorPointType EndPointType;

    public override void OnStateChange(IndicatorState newState, float3 position, Quaternion rotation, float3 scale)
    {
        base.OnStateChange(newState, position, rotation, scale);
        (Business as IIndicatorUITarget)?.SetUITarget(
            GetPosByType(EndPointType, position), GetRotationByType(EndPointType, rotation), new(Scale));
    }
}
