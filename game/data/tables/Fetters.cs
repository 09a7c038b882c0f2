namespace Game.Data;

/// <summary>A bond between cards.</summary>
public partial class FettersEntityGen
{
    /// <summary>The cards of the bond; known once the table has started.</summary>
    public List<int> ActiveListIds = new(2);

    /// <summary>The numbers in the text of a bond in force are coloured.</summary>
    public string GetDesc(bool isActive)
    {
        var fillers = ColorTip.Split('|');
        return string.Format(Desc, isActive ? Array.ConvertAll(fillers, filler => $"<color=#6ce414>{filler}</color>") : fillers);
    }
}

public partial class FettersDBModelGen
{
    public override void OnStart()
    {
        base.OnStart();
        foreach (var bond in Values)
            bond.ActiveListIds = Cells.ReadNumbers(bond.ActiveList);
    }
}
