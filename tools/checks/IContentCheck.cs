namespace Tools;

/// <summary>A rule that all content keeps. Every class of this kind is applied once all assets have been made.</summary>
public interface IContentCheck
{
    /// <summary>What is wrong, each with its file.</summary>
    IEnumerable<string> FindProblems(ContentFolder content);
}
