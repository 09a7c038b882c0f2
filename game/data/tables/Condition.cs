namespace Game.Data;

public partial class ConditionDBModelGen
{
    /// <summary>What a star asks for.</summary>
    public enum ConditionType { None, BaseHpGreaterOrEqual, BaseHpPercentageGreater }

    public static ConditionType GetConditionType(int type) =>
        Enum.IsDefined((ConditionType)type) ? (ConditionType)type : ConditionType.None;
}
