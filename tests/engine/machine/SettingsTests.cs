/*
 * Writes a small JSON file that starts with a byte order mark and checks that Settings.Read
 * returns true and 3 as plain text and leaves out the key whose value is null.
 */
using System.Text;
using Engine.Machine;

namespace Engine.Tests.Machine;

public sealed class SettingsTests
{
    [Fact]
    public void Settings_are_read_with_and_without_quotes()
    {
        var path = Path.GetTempFileName();
        // As some editors save it, with a mark at its beginning.
        File.WriteAllText(path, """{ "Debug": true, "LogEndpoint": "http://log", "Retries": 3, "AnalyticsKey": null }""", Encoding.UTF8);
        var settings = Settings.Read(path);
        File.Delete(path);
        Assert.Equal(new Dictionary<string, string> { ["Debug"] = "true", ["LogEndpoint"] = "http://log", ["Retries"] = "3" }, settings);
    }
}
