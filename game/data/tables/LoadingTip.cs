/*
 * Loads the tips for the loading screen from the packed table LoadingTip, with one ReadRow call by
 * the base class for each row.
 */
using Framework.Base;

namespace Game.Data;

/// <summary>Something worth knowing, told while the game loads.</summary>
public class LoadingTipEntityGen : GenDataTableEntityBase
{
    public int Id;
    public string Content = "";

    public override int Key => Id;
}

public class LoadingTipDBModelGen : GenDataTableDBModelBase<LoadingTipEntityGen>
{
    public override string DataTableName => "LoadingTip";

    /// <summary>
    /// Reads the columns in their packed order, first the id and then the text, which brings its
    /// own length.
    /// </summary>
    protected override LoadingTipEntityGen ReadRow(M_MemoryStream stream) => new()
    {
        Id = stream.ReadInt(),
        Content = stream.ReadUTF8String(),
    };
}

public class LoadingTipDBModelGenWrapper : ConfigurableComponentWrapper<LoadingTipDBModelGen>;
