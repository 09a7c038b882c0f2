namespace Game.Data;

/// <summary>A bond between cards.</summary>
public partial class FettersEntityGen
{
    /// <summary>The ids of the bond's cards, which are read when the table starts.</summary>
    public List<int> ActiveListIds = new(2);

    /// <summary>For each of these cards the kind of what it gets in a fight, or 0.</summary>
    public List<int> EffectIds = new(2);

    /// <summary>The description of the bond, with coloured numbers if it is active.</summary>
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
        {
            bond.ActiveListIds = Cells.ReadNumbers(bond.ActiveList);
            bond.EffectIds = Cells.ReadNumbers(bond.Effects);
        }
    }
}
