using Game.Data;

namespace Game.Screens;

/// <summary>What can be done with the building that the player has chosen, or puts somewhere.</summary>
public class CityBuildTipMountView : CityBuildTipMountViewBase
{
    private CityBuildTipData? _cityBuildTipData;

    public override void OnStart()
    {
        base.OnStart();
        _cityBuildTipData = Parameter as CityBuildTipData;
        if (_cityBuildTipData == null)
            return;
        ChangeMode(_cityBuildTipData.type, 0);
        m_BuildingName.Text = Context.FindComponent<CityBuildingDataManager>(true)!.GetLevelData(_cityBuildTipData.buildEntity.BuildKey)?.Name ?? "";
    }

    /// <param name="type">What is shown.</param>
    /// <param name="progress">How far a long press is, from 0 to 1.</param>
    public void ChangeMode(CityBuildTipMoutType type, float progress)
    {
        m_SelectedMode.Active = type == CityBuildTipMoutType.Selected;
        m_EditorMode.Active = type == CityBuildTipMoutType.Editor;
        m_LoadingMode.Active = type == CityBuildTipMoutType.Loading && progress > 0;
        m_LoadingFill.Progress = progress;
    }

    /// <summary>Hides the buttons while the player drags the building.</summary>
    public void SetBuildTipEditorModeActive(bool active) => m_EditorMode.Active = active;

    public void HideBuildTipAll() => ChangeMode(CityBuildTipMoutType.None, 0);

    protected override void OnSetButtonClick() => _cityBuildTipData?.view.SetRect();

    protected override void OnResetButtonClick() => _cityBuildTipData?.view.ResetRect();

    protected override void OnRotateButtonClick() => _cityBuildTipData?.view.Rotate();
}
