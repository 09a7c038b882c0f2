using System.Globalization;
using System.Text;
using Engine.Machine;
using Engine.Maths;
using Silk.NET.OpenGL;

namespace Engine.Drawing.OpenGl;

/// <summary>One variant of one pass of a shader, with the values that it was given last.</summary>
internal sealed unsafe class GlProgram
{
    public const uint ViewBinding = 0;
    public const uint InstanceBinding = 0;

    private const UniformType Image2D = (UniformType)GLEnum.Image2D;

    private static readonly int SourceId = ShaderProperty.Id("_MainTex");

    private readonly GL _gl;
    private readonly List<Uniform> _uniforms = [];
    private readonly List<(int Property, int Location)> _arrays = [];
    private readonly int _receivesShadows;
    private readonly int _motions;
    private (Material?, uint, uint) _given;

    private GlProgram(GL gl, uint name, Shader? shader)
    {
        (_gl, Name) = (gl, name);
        _receivesShadows = gl.GetUniformLocation(name, "receivesShadows");
        _motions = gl.GetUniformLocation(name, "motions");
        WritesGlow = shader is not null && gl.GetFragDataLocation(name, "glow") == 1;
        gl.UseProgram(name);
        if (_motions >= 0)
            gl.Uniform1(_motions, TextureCount++);
        var count = gl.GetProgram(name, ProgramPropertyARB.ActiveUniforms);
        for (uint i = 0; i < count; i++)
        {
            var uniform = gl.GetActiveUniform(name, i, out _, out UniformType type);
            var location = gl.GetUniformLocation(name, uniform);
            if (location < 0 || location == _receivesShadows || location == _motions)
                continue;
            if (uniform.EndsWith(ShaderSource.ArraySuffix, StringComparison.Ordinal))
            {
                _arrays.Add((ShaderProperty.Id(uniform[..^ShaderSource.ArraySuffix.Length]), location));
                continue;
            }
            if (uniform.EndsWith(ShaderSource.OwnSuffix, StringComparison.Ordinal))
                uniform = uniform[..^ShaderSource.OwnSuffix.Length];
            var unit = -1;
            if (type is UniformType.Sampler2D or Image2D)
            {
                unit = TextureCount++;
                if (type == UniformType.Sampler2D)
                    gl.Uniform1(location, unit);
            }
            _uniforms.Add(new(ShaderProperty.Id(uniform), location, type, unit));
        }
    }

    public uint Name { get; }
    public bool WritesGlow { get; }
    private int TextureCount { get; set; }

    /// <summary>Null, and an error in the log, where the driver refuses the code.</summary>
    public static GlProgram? Make(GL gl, Shader shader, int pass, uint keywords)
    {
        var (tag, vertex, fragment) = shader.Passes[pass];
        var name = Link(gl, $"{shader.Name}, {tag}",
            (ShaderType.VertexShader, ShaderSource.Complete(shader, keywords, "VERTEX", vertex)),
            (ShaderType.FragmentShader, ShaderSource.Complete(shader, keywords, "FRAGMENT", fragment)));
        return name == 0 ? null : new(gl, name, shader);
    }

    public static GlProgram? Make(GL gl, ComputeShader shader, int kernel)
    {
        var name = Link(gl, $"{shader.Name}, kernel {kernel}", (ShaderType.ComputeShader, $"#version 430 core\n{shader.Kernels[kernel]}"));
        return name == 0 ? null : new(gl, name, null);
    }

    /// <summary>Sets what the material, the shader and the globals say. The program has to be in use.</summary>
    public void Give(Material material, Texture? source, OpenGlDevice device)
    {
        var given = (material, material.Version, ShaderGlobals.Values.Version);
        var isKnown = _given == given;
        _given = given;
        foreach (var uniform in _uniforms)
        {
            if (uniform.Unit >= 0)
            {
                if (source is not null && uniform.Property == SourceId)
                    device.BindTexture(uniform.Unit, source);
                else if (material.Values.TryGet(uniform.Property, out Texture? texture) || material.Shader.FindProperty(uniform.Property) is not null)
                    device.BindTexture(uniform.Unit, texture);
                else
                    device.BindTexture(uniform.Unit, ShaderGlobals.GetTexture(uniform.Property), isGlobal: true);
            }
            else if (!isKnown)
                Set(uniform, material);
        }
    }

    public void Give(PropertyTable values, OpenGlDevice device)
    {
        foreach (var uniform in _uniforms)
        {
            if (uniform.Unit >= 0)
            {
                values.TryGet(uniform.Property, out Texture? texture);
                if (uniform.Type == Image2D)
                    device.BindImage(uniform.Location, uniform.Unit, texture);
                else
                    device.BindTexture(uniform.Unit, texture);
            }
            else if (values.TryGet(uniform.Property, out float4 value))
                Set(uniform, value);
        }
    }

    /// <summary>Says where the draw's arrays lie.</summary>
    public void Give(in DrawCall call, ReadOnlySpan<InstanceArray> arrays, OpenGlDevice device)
    {
        if (call.Mesh.Motions is not null && _motions >= 0)
            device.BindTexture(0, call.Mesh.Motions);
        if (_receivesShadows >= 0)
            _gl.Uniform1(_receivesShadows, call.ReceivesShadows ? 1 : 0);
        foreach (var (property, location) in _arrays)
        {
            int first = -1, stride = 0;
            foreach (var array in arrays)
            {
                if (array.Property == property)
                    (first, stride) = (array.First, array.Stride);
            }
            _gl.Uniform2(location, first, stride);
        }
    }

    public void Delete() => _gl.DeleteProgram(Name);

    private void Set(in Uniform uniform, Material material)
    {
        if (uniform.Type == UniformType.FloatMat4)
        {
            if (!material.Values.TryGet(uniform.Property, out float4x4 matrix))
                matrix = ShaderGlobals.GetMatrix(uniform.Property);
            _gl.UniformMatrix4(uniform.Location, 1, false, (float*)&matrix);
            return;
        }
        var value = material.Has(uniform.Property) ? material.GetVector(uniform.Property) : ShaderGlobals.GetVector(uniform.Property);
        Set(uniform, value);
    }

    private void Set(in Uniform uniform, float4 value)
    {
        switch (uniform.Type)
        {
            case UniformType.Float:
                _gl.Uniform1(uniform.Location, value.X);
                break;
            case UniformType.Int or UniformType.Bool:
                _gl.Uniform1(uniform.Location, Mathematics.ToInt(value.X));
                break;
            case UniformType.FloatVec2:
                _gl.Uniform2(uniform.Location, value.X, value.Y);
                break;
            case UniformType.FloatVec3:
                _gl.Uniform3(uniform.Location, value.X, value.Y, value.Z);
                break;
            case UniformType.FloatVec4:
                _gl.Uniform4(uniform.Location, value);
                break;
        }
    }

    private static uint Link(GL gl, string what, params ReadOnlySpan<(ShaderType Type, string Code)> stages)
    {
        var program = gl.CreateProgram();
        foreach (var (type, code) in stages)
        {
            var stage = gl.CreateShader(type);
            gl.ShaderSource(stage, code);
            gl.CompileShader(stage);
            if (gl.GetShader(stage, ShaderParameterName.CompileStatus) == 0)
                ConsoleLog.Error($"The shader {what} can't be compiled: {gl.GetShaderInfoLog(stage)}");
            gl.AttachShader(program, stage);
            gl.DeleteShader(stage);
        }
        gl.LinkProgram(program);
        if (gl.GetProgram(program, ProgramPropertyARB.LinkStatus) != 0)
            return program;
        ConsoleLog.Error($"The shader {what} can't be linked: {gl.GetProgramInfoLog(program)}");
        gl.DeleteProgram(program);
        return 0;
    }

    private readonly record struct Uniform(int Property, int Location, UniformType Type, int Unit);
}

/// <summary>Completes the code of a pass with what its shader declares.</summary>
internal static class ShaderSource
{
    /// <summary>An instanced property is two uniforms: where its array lies, and the material's own value.</summary>
    public const string ArraySuffix = "_Array", OwnSuffix = "_Own";

    /// <summary>Two variants beside those of the keywords, so that a plain draw pays for neither.</summary>
    public const uint HasArrays = 1u << 31, Moves = 1u << 30;

    public static string Complete(Shader shader, uint keywords, string stage, string code)
    {
        var text = new StringBuilder("#version 430 core\n");
        text.Append(CultureInfo.InvariantCulture, $"#define {stage}\n");
        for (var i = 0; i < shader.Keywords.Count; i++)
        {
            if ((keywords >> i & 1) != 0)
                text.Append(CultureInfo.InvariantCulture, $"#define {shader.Keywords[i]}\n");
        }
        if ((keywords & HasArrays) != 0)
            text.Append("#define HAS_ARRAYS\n");
        if ((keywords & Moves) != 0)
            text.Append("#define MOVES\n");
        text.Append(Common);
        foreach (var property in shader.Properties)
        {
            var name = ShaderProperty.Name(property.Id);
            if (name == "_frame")
                continue;
            if (!property.IsInstanced)
            {
                var type = property.Kind switch
                {
                    ShaderPropertyKind.Texture => "sampler2D",
                    ShaderPropertyKind.Float => "float",
                    ShaderPropertyKind.Matrix => "mat4",
                    _ => "vec4",
                };
                text.Append(CultureInfo.InvariantCulture, $"uniform {type} {name};\n");
                continue;
            }
            text.Append(CultureInfo.InvariantCulture, $"uniform ivec2 {name}{ArraySuffix};\n");
            text.Append(property.Kind switch
            {
                ShaderPropertyKind.Matrix => $"uniform mat4 {name}{OwnSuffix};\n#define {name} instanceMatrix({name}{ArraySuffix}, {name}{OwnSuffix})\n",
                ShaderPropertyKind.Float => $"uniform float {name}{OwnSuffix};\n#define {name} instanceValue({name}{ArraySuffix}, vec4({name}{OwnSuffix})).x\n",
                _ => $"uniform vec4 {name}{OwnSuffix};\n#define {name} instanceValue({name}{ArraySuffix}, {name}{OwnSuffix})\n",
            });
        }
        return text.Append("#line 1\n").Append(code).ToString();
    }

    private const string Common = """
        layout(std140, binding = 0) uniform ViewBlock {
            mat4 view;
            mat4 projection;
            vec4 eye;       // w is 1 for an orthographic view
            vec4 ahead;
            vec4 screen;    // width, height and their inverses
            vec4 time;      // seconds of game time
            vec4 finished;  // x is 1 where colours go straight to the screen, y where there is haze
        };
        layout(std430, binding = 0) readonly buffer InstanceBlock { vec4 instances[]; };
        uniform bool receivesShadows;
        #ifdef VERTEX
        layout(location = 0) in vec3 vertexPosition;
        layout(location = 1) in vec3 vertexNormal;
        layout(location = 2) in vec4 vertexTangent;
        layout(location = 3) in vec4 vertexColour;
        layout(location = 4) in vec2 vertexUv;
        layout(location = 5) in vec2 vertexUv2;
        layout(location = 6) in mat4 instanceToWorld;
        #define instance gl_InstanceID
        #else
        // Set it from a flat input before reading an instanced property here.
        int instance = 0;
        #endif
        #ifdef HAS_ARRAYS
        mat4 instanceMatrix(ivec2 array, mat4 own) {
            if (array.x < 0) return own;
            int i = array.x + instance * 4;
            return mat4(instances[i], instances[i + 1], instances[i + 2], instances[i + 3]);
        }
        vec4 instanceValue(ivec2 array, vec4 own) {
            if (array.x < 0) return own;
            if (array.y == 4) return instances[array.x + instance];
            return vec4(instances[array.x + instance / 4][instance % 4]);
        }
        #else
        #define instanceMatrix(array, own) (own)
        #define instanceValue(array, own) (own)
        #endif
        // The moment that is shown of something that moves: in a mesh with motions, the number of the frame.
        uniform ivec2 _frame_Array;
        uniform float _frame_Own;
        #define _frame instanceValue(_frame_Array, vec4(_frame_Own)).x
        #ifdef VERTEX
        #ifdef MOVES
        uniform sampler2D motions;
        mat4 toWorld() {
            ivec2 at = ivec2(int(vertexUv2.y + 0.5) * 3, int(_frame));
            return instanceToWorld * transpose(mat4(texelFetch(motions, at, 0), texelFetch(motions, at + ivec2(1, 0), 0), texelFetch(motions, at + ivec2(2, 0), 0), vec4(0.0, 0.0, 0.0, 1.0)));
        }
        #else
        mat4 toWorld() { return instanceToWorld; }
        #endif
        #endif
        #ifdef QUICK
        // So close to the curves below that nobody sees it.
        vec3 toScreen(vec3 v) {
            vec3 root = sqrt(max(v, 0.0)), fourth = sqrt(root);
            return 0.6620 * root + 0.6841 * fourth - 0.3236 * sqrt(fourth) - 0.0225 * v;
        }
        vec3 toLight(vec3 v) { return v * (v * (v * 0.3053 + 0.6822) + 0.0125); }
        #else
        float toScreen(float v) { return v <= 0.0031308 ? v * 12.92 : 1.055 * pow(v, 1.0 / 2.4) - 0.055; }
        vec3 toScreen(vec3 v) { return vec3(toScreen(v.r), toScreen(v.g), toScreen(v.b)); }
        float toLight(float v) { return v <= 0.04045 ? v / 12.92 : pow((v + 0.055) / 1.055, 2.4); }
        vec3 toLight(vec3 v) { return vec3(toLight(v.r), toLight(v.g), toLight(v.b)); }
        #endif

        """;
}
