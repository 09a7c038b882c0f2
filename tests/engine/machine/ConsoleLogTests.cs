using Engine.Machine;

namespace Engine.Tests.Machine;

public sealed class ConsoleLogTests
{
    private sealed class FullDisk : StringWriter
    {
        public override void WriteLine(string? value) => throw new IOException("No space left on device");
    }

    [Fact]
    public void AFullDiskBehindTheOutputStopsNeitherTheProgramNorTheOtherListeners()
    {
        var (before, heard) = (Console.Error, new List<string>());
        void Listen(LogLevel level, string text) => heard.Add(text);
        ConsoleLog.Written += Listen;
        Console.SetError(new FullDisk());
        try { ConsoleLog.Warning("nearly full"); }
        finally
        {
            Console.SetError(before);
            ConsoleLog.Written -= Listen;
        }
        Assert.Equal(["nearly full"], heard);
    }
}
