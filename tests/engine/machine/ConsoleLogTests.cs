/*
 * Checks that a failing error output neither throws out of ConsoleLog nor keeps the message from
 * its listeners.
 */
using Engine.Machine;

namespace Engine.Tests.Machine;

public sealed class ConsoleLogTests
{
    private sealed class BrokenOutput(Type problem) : StringWriter
    {
        /// <summary>
        /// Needs a problem type with a parameterless constructor.
        /// </summary>
        public override void WriteLine(string? value) => throw (Exception)Activator.CreateInstance(problem)!;
    }

    [Theory]
    [InlineData(typeof(IOException))] // a full disk
    [InlineData(typeof(UnauthorizedAccessException))] // a closed output
    public void An_output_that_takes_nothing_stops_neither_the_program_nor_the_other_listeners(Type problem)
    {
        var (before, heard) = (Console.Error, new List<string>());
        void Listen(LogLevel level, string text) => heard.Add(text);
        ConsoleLog.Written += Listen;
        Console.SetError(new BrokenOutput(problem));
        try { ConsoleLog.Warning("nearly full"); }
        finally
        {
            // The error output belongs to the whole program, so it is put back even if the warning
            // throws.
            Console.SetError(before);
            ConsoleLog.Written -= Listen;
        }
        Assert.Equal(["nearly full"], heard);
    }
}
