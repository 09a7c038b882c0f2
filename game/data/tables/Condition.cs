/*
 * Maps the number of a star's condition to its enum value; an undefined one, such as 3 or -1,
 * becomes None.
 */
namespace Game.Data;

public partial class ConditionDBModelGen
{
    /// <summary>The type of a star's condition.</summary>
    public enum ConditionType { None, BaseHpGreaterOrEqual, BaseHpPercentageGreater }

    public static ConditionType GetConditionType(int type) =>
        Enum.IsDefined((ConditionType)type) ? (ConditionType)type : ConditionType.None;
}
