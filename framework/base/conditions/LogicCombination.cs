/*
 * Joins two conditions that are already evaluated; anything but And works as Or.
 */
namespace Framework.Base;

public enum LogicCombination
{
    And,
    Or,
}

public static class LogicCombinationHelper
{
    public static bool Combination(LogicCombination combination, bool a, bool b) => combination == LogicCombination.And ? a && b : a || b;
}
