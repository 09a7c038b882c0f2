/*
 * Turns the text of a shader file into a Shader or a ComputeShader, either from the assembly's
 * resources or from text that the caller passes. Parse goes through the lines once with its local
 * function Read, which calls itself for includes. All levels of Read share Parse's locals, above
 * all the buffer that code currently goes to, and the @ lines switch that buffer. Only when
 * everything is read are the shared code and the code of each pass joined.
 */
using System.Globalization;
using System.Text;
using Engine.Objects;

namespace Engine.Drawing;

/// <summary>
/// Reads shader files: GLSL with lines that begin with @ and say what it is for. "@shader NAME" or "@compute NAME" comes first; then
/// "@queue N", "@keyword NAME", the properties ("@texture _Map", "@colour _Tint 1 1 1 1", "@vector", "@matrix", "@float", each perhaps
/// ending in "instanced") and the render state ("@state _CullMode None"); then "@pass TAG" with its "@vertex" and "@fragment" code, or
/// "@kernel NAME". Code before the first pass belongs to all. "@include NAME" inserts a file, with all that it declares.
/// </summary>
internal static class ShaderFile
{
    public static Shader? LoadBuiltIn(string name) => ReadBuiltIn(name) is { } text ? Parse(name, text) as Shader : null;

    public static ComputeShader? LoadBuiltInCompute(string name) =>
        ReadBuiltIn(name) is { } text ? Parse(name, text) as ComputeShader : null;

    private static string? ReadBuiltIn(string name)
    {
        using var stream = typeof(ShaderFile).Assembly.GetManifestResourceStream($"shaders/{name}.glsl");
        if (stream is null)
            return null;
        using var reader = new StreamReader(stream);
        return reader.ReadToEnd();
    }

    /// <summary>A <see cref="Shader"/> or a <see cref="ComputeShader"/>. The file's name stands in errors.</summary>
    public static EngineObject Parse(string file, string text)
    {
        string? name = null;
        var isCompute = false;
        var queue = 2000;
        var properties = new List<ShaderPropertyInfo>();
        var keywords = new List<string>();
        var passes = new List<(string Tag, StringBuilder Vertex, StringBuilder Fragment)>();
        var common = new StringBuilder();
        var code = common;
        Read(file, text);
        if (name is null || passes.Count == 0)
            throw new FormatException($"{file}: a shader needs a name and a pass.");
        if (isCompute)
            return new ComputeShader(name, [.. passes.Select(pass => $"{common}{pass.Vertex}")]);
        return new Shader(name, queue, properties, [.. keywords],
            [.. passes.Select(pass => new ShaderPass(pass.Tag, $"{common}{pass.Vertex}", $"{common}{pass.Fragment}"))]);

        // An include continues in the state of the file around it: its code goes to the current
        // buffer, and a pass that it opens stays open after it.
        void Read(string from, string source)
        {
            // Counted anew for each file, so that errors and #line give the place within the file
            // being read.
            var number = 0;
            foreach (var line in source.AsSpan().EnumerateLines())
            {
                number++;
                // Only an @ in the first column counts; an indented one is passed on as code.
                if (!line.StartsWith('@'))
                {
                    code.Append(line).Append('\n');
                    continue;
                }
                var words = line.ToString().Split(' ', StringSplitOptions.RemoveEmptyEntries);
                try
                {
                    switch (words[0])
                    {
                        case "@shader" or "@compute":
                            // Takes the rest of the line rather than words[1], so a name may
                            // contain spaces.
                            name = line[(words[0].Length + 1)..].Trim().ToString();
                            isCompute = words[0] == "@compute";
                            break;
                        case "@queue":
                            queue = int.Parse(words[1], CultureInfo.InvariantCulture);
                            break;
                        case "@keyword":
                            keywords.Add(words[1]);
                            break;
                        case "@texture" or "@colour" or "@vector" or "@matrix" or "@float" or "@state":
                            var property = ReadProperty(words);
                            // Shader's constructor adds the properties to a dictionary, which
                            // would throw at a second one with the same id. Here the error can
                            // still name the line.
                            if (properties.Exists(other => other.Id == property.Id))
                                throw new FormatException("it stands here twice");
                            properties.Add(property);
                            break;
                        case "@include":
                            Read(words[1], ReadBuiltIn(words[1]) ?? throw new FormatException("there is no such file"));
                            break;
                        case "@pass" or "@kernel":
                            passes.Add((words[1], new(), new()));
                            code = passes[^1].Vertex;
                            break;
                        case "@vertex":
                            // Before any pass this index is out of range, which the catch below
                            // reports as an unreadable line.
                            code = passes[^1].Vertex;
                            break;
                        case "@fragment":
                            code = passes[^1].Fragment;
                            break;
                        default:
                            throw new FormatException("unknown word");
                    }
                }
                catch (Exception error) when (error is FormatException
                    or IndexOutOfRangeException or ArgumentOutOfRangeException or OverflowException)
                {
                    throw new FormatException($"{from}, line {number}: '{line}' can't be read ({error.Message}).");
                }
                // The number lets the driver's complaints name the line of the file.
                code.Append(CultureInfo.InvariantCulture, $"#line {number + 1}\n");
            }
        }
    }

    private static ShaderPropertyInfo ReadProperty(string[] words)
    {
        var id = ShaderProperty.Id(words[1]);
        var isInstanced = words[^1] == "instanced";
        var numbers = words[2..(isInstanced ? ^1 : ^0)]
            .Select(word => RenderState.Parse(id, word) ?? float.Parse(word, CultureInfo.InvariantCulture)).ToArray();
        var kind = words[0] switch
        {
            "@texture" => ShaderPropertyKind.Texture,
            "@colour" => ShaderPropertyKind.Colour,
            "@vector" => ShaderPropertyKind.Vector,
            "@matrix" => ShaderPropertyKind.Matrix,
            _ => ShaderPropertyKind.Float,
        };
        float At(int index) => index < numbers.Length ? numbers[index] : 0;
        return new(id, kind, new(At(0), At(1), At(2), At(3)), isInstanced);
    }
}
