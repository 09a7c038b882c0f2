namespace Orvek.UIControls;

/// <summary>What choosing one more does when no more may be chosen.</summary>
public enum OutOfMaxSelection
{
    /// <summary>The others can't be pressed until one is given up.</summary>
    Disable,
    /// <summary>The oldest choice makes room.</summary>
    ResetFirst,
    /// <summary>The newest choice makes room.</summary>
    ResetLast,
}

/// <summary>What choosing does that is chosen already.</summary>
public enum ClickAnAlreadySelected
{
    UnSelect,
    Keep,
    /// <summary>The item is reported as selected once more.</summary>
    ReSelect,
}

public partial class UiList
{
    public void SelectAtIndex(int index)
    {
        if (!IsActiveAndEnabled)
        {
            bDirty = true;
            return;
        }
        if (index < 0 || index >= _CellNum || maxSelection == 0 || !m_Cells[index].Interactable)
            return;
        if (m_SelectedIndexs.IndexOf(index) is >= 0 and var at)
        {
            if (clickAnAlreadySelected == ClickAnAlreadySelected.UnSelect)
                _UnSelectFromSelected(at);
            else if (clickAnAlreadySelected == ClickAnAlreadySelected.ReSelect)
                OnSelected?.Invoke(this, index);
            return;
        }
        if (outOfMax != OutOfMaxSelection.Disable && m_SelectedIndexs.Count >= maxSelection)
            _UnSelectFromSelected(outOfMax == OutOfMaxSelection.ResetFirst ? 0 : m_SelectedIndexs.Count - 1);
        // Who heard of that may have chosen another one.
        if (m_SelectedIndexs.Count >= maxSelection)
            return;
        m_SelectedIndexs.Add(index);
        m_Cells[index].OnSelected(true);
        OnSelected?.Invoke(this, index);
        AllowChoices();
    }

    public void UnSelectAtIndex(int index)
    {
        if (!IsActiveAndEnabled)
        {
            bDirty = true;
            return;
        }
        if (m_SelectedIndexs.IndexOf(index) is >= 0 and var at && m_Cells[index].Interactable)
            _UnSelectFromSelected(at);
    }

    public void UnSelectAll()
    {
        // Who hears of one may choose it again, or give up others.
        for (var at = m_SelectedIndexs.Count - 1; at >= 0; at = Math.Min(at, m_SelectedIndexs.Count) - 1)
            _UnSelectFromSelected(at);
    }

    private void _UnSelectFromSelected(int at)
    {
        var index = m_SelectedIndexs[at];
        m_SelectedIndexs.RemoveAt(at);
        m_Cells[index].OnSelected(false);
        OnUnSelected?.Invoke(this, index);
        AllowChoices();
    }

    /// <summary>Where no more may be chosen and nothing makes room, only the chosen cells stay interactable.</summary>
    private void AllowChoices()
    {
        var isClosed = outOfMax == OutOfMaxSelection.Disable && maxSelection > 0 && m_SelectedIndexs.Count >= maxSelection;
        for (var i = 0; i < _CellNum; i++)
            m_Cells[i].OverrideInteractable = !isClosed || m_Cells[i].Selected;
    }
}
