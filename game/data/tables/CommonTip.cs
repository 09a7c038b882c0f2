/*
 * Loads the notices to the player from the packed table CommonTip, which the base class reads row
 * by row through ReadRow.
 */
using Framework.Base;

namespace Game.Data;

/// <summary>A short notice to the player.</summary>
public class CommonTipEntityGen : GenDataTableEntityBase
{
    public int Id;

    /// <summary>May have places for arguments, such as {0}.</summary>
    public string Content = "";

    public int Type;
    public string Remarks = "";

    public override int Key => Id;
}

public class CommonTipDBModelGen : GenDataTableDBModelBase<CommonTipEntityGen>
{
    public override string DataTableName => "CommonTip";

    /// <summary>
    /// The stream has no field names, so these reads must keep the order and the types of the
    /// packed columns; a swap would shift all that follows.
    /// </summary>
    protected override CommonTipEntityGen ReadRow(M_MemoryStream stream) => new()
    {
        Id = stream.ReadInt(),
        Content = stream.ReadUTF8String(),
        Type = stream.ReadInt(),
        Remarks = stream.ReadUTF8String(),
    };
}

public class CommonTipDBModelGenWrapper : ConfigurableComponentWrapper<CommonTipDBModelGen>;
