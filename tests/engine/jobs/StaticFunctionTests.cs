/*
 * Checks that StaticFunction turns a delegate into a raw function pointer only if the method takes
 * exactly the arguments the pointer passes.
 */
using Engine.Jobs;

namespace Engine.Tests.Jobs;

public unsafe class StaticFunctionTests
{
    [Fact]
    public void A_pointer_calls_the_static_method_and_passes_on_what_it_throws()
    {
        var half = (delegate*<int, int>)StaticFunction.GetPointer(Half);
        Assert.Equal(4, half(8));
        Assert.Throws<ArgumentException>(() => ((delegate*<int, int>)StaticFunction.GetPointer(Half))(7));
    }

    [Fact]
    public void What_needs_a_hidden_argument_gets_no_pointer()
    {
        // Even a static lambda is called through an instance.
        Assert.Throws<ArgumentException>(() => StaticFunction.GetPointer(static (int value) => value));
        Assert.Throws<ArgumentException>(() => StaticFunction.GetPointer("text".Clone));
        // Take is a static method, but this delegate carries "text" as its first argument, so
        // looking at the method alone isn't enough.
        Func<int, IEnumerable<char>> bound = "text".Take;
        Assert.Throws<ArgumentException>(() => StaticFunction.GetPointer(bound));
    }

    private static int Half(int value) => value % 2 == 0 ? value / 2 : throw new ArgumentException("odd");
}
