namespace Tools;

/// <summary>A rule that all content keeps. Every class of this kind is applied once all assets have been made.</summary>
public interface IContentCheck
{
    /// <summary>The texts of all problems, each with the name of its file.</summary>
    IEnumerable<string> FindProblems(ContentFolder content);
}
