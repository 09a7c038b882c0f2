/*
 * Runs the generator FieldCopies in memory over small pieces of C# and compares the errors that
 * come out. Each test hands its own classes to Compile, which puts them behind the shared Body,
 * compiles both as one source and joins the errors of compiler and generator into one text.
 */
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Tools.Actions;

namespace Tools.Tests;

/// <summary>An action that heals, and the classes that authors could fill.</summary>
public sealed class FieldCopiesTests
{
    /// <summary>
    /// Has to come first in the source: it holds the using directives, and its file-scoped
    /// namespace also takes in the classes that a test adds.
    /// </summary>
    private const string Body = """
        using Framework.Actions; using Framework.World; namespace Healing;
        public struct Heal : INativeAction
        {
            public Variable<int> Amount;
            public bool IsWhole;
            public NativeActionNodeReturn Execute(in NativeActionCall call) => NativeActionNodeReturn.Succeed;
        }
        """;

    /// <summary>
    /// A VariableInfo&lt;T&gt; of the class goes with a Variable&lt;T&gt; of the action, and a
    /// plain field with one of the same type.
    /// </summary>
    [Theory]
    [InlineData("public VariableInfo<int> Amount; public bool IsWhole;", "")]
    [InlineData("public VariableInfo<int> Amount;", "Healer lacks the field IsWhole that Heal needs")]
    [InlineData("public VariableInfo<float> Amount; public bool IsWhole;",
        "Healer.Amount is VariableInfo<float>, but Heal needs Variable<int>")]
    [InlineData("public VariableInfo<int> Amount; public bool IsWhole, IsSlow;", "Healer has the field IsSlow, which Heal lacks")]
    public void A_field_that_can_not_be_copied_is_named(string fields, string problem) =>
        Assert.Equal(problem, Compile($"partial class Healer : NativeInstantWrapper<Heal> {{ {fields} }}"));

    [Fact]
    public void The_start_of_an_action_is_no_parameter() => Assert.Equal("Waiter lacks the field Time that Wait needs", Compile("""
        public struct Wait : INativeAction
        {
            public Variable<float> Time;
            public NativeActionNodeReturn Execute(in NativeActionCall call) => NativeActionNodeReturn.Succeed;
        }
        partial class Waiter : NativeInstantWrapper<Wait>;
        """));

    /// <summary>
    /// Healer lacks Amount and has a Share that Heal lacks, but it overrides SetNativeData itself,
    /// so neither is reported.
    /// </summary>
    [Fact]
    public void Whoever_does_more_than_copy_writes_it_by_hand() => Assert.Equal("", Compile("""
        class Healer : NativeInstantWrapper<Heal>
        {
            public float Share;
            protected override void SetNativeData(ref Heal data, in NativeActionCreateEssential essential) => data.IsWhole = Share == 1;
        }
        """));

    /// <summary>What the compiler has against it, without the advice that follows.</summary>
    private static string Compile(string authored)
    {
        // The assemblies with which this process runs, so the compiled text can use the
        // framework's types as well.
        var libraries = ((string)AppContext.GetData("TRUSTED_PLATFORM_ASSEMBLIES")!).Split(Path.PathSeparator);
        var compilation = CSharpCompilation.Create("Healing", [CSharpSyntaxTree.ParseText(Body + authored)],
            libraries.Select(path => MetadataReference.CreateFromFile(path)), new(OutputKind.DynamicallyLinkedLibrary));
        CSharpGeneratorDriver.Create(new FieldCopies()).RunGeneratorsAndUpdateCompilation(compilation, out var complete, out var problems);
        // The generator's own problems are not among the diagnostics of the compilation, so they
        // are added. "A. B" becomes "A".
        return string.Join("\n", complete.GetDiagnostics().Concat(problems)
            .Where(problem => problem.Severity == DiagnosticSeverity.Error).Select(problem => problem.GetMessage().Split(". ")[0]));
    }
}
