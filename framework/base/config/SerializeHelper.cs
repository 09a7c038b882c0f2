/*
 * Reads JSON into objects, filling public fields too, which System.Text.Json skips by default.
 */
using System.Text.Json;

namespace Framework.Base;

public static class SerializeHelper
{
    private static readonly JsonSerializerOptions Options = new() { IncludeFields = true };

    public static T? FromJson<T>(string json) => JsonSerializer.Deserialize<T>(json, Options);
}
