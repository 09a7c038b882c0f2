/*
 * Links shader stages into a program, asks the driver which uniforms it has, and fills them for
 * drawing or computing. Both Make methods go through Link, and the constructor then turns the
 * active uniforms into two lists, one of values and textures and one of array positions. Texture
 * units are dealt out there once and stay fixed, so that later calls need only bind textures to
 * them. SetUniforms and SetArrays walk those lists, and they write to whichever program is in use,
 * so this one has to be in use first.
 */
using Engine.Machine;
using Engine.Maths;
using Silk.NET.OpenGL;

namespace Engine.Drawing.OpenGl;

/// <summary>One variant of one pass of a shader, with the values that it was given last.</summary>
internal sealed unsafe class GlProgram
{
    public const uint ViewBinding = 0;
    public const uint InstanceBinding = 0;

    /// <summary>
    /// A constant, because the patterns that test a uniform's type accept nothing else.
    /// </summary>
    private const UniformType Image2D = (UniformType)GLEnum.Image2D;

    private static readonly int SourceId = ShaderProperty.Id("_MainTex");

    private readonly GL _gl;
    private readonly List<Uniform> _uniforms = [];
    private readonly List<(int Property, int Location)> _arrays = [];
    private readonly int _receivesShadows;
    private readonly int _motions;
    /// <summary>
    /// The material, its version and the version of the globals that were last written. It starts
    /// with a null material, so the first call with a material finds no match.
    /// </summary>
    private (Material?, uint, uint) _given;

    private GlProgram(GL gl, uint name, Shader? shader)
    {
        _gl = gl;
        Name = name;
        _receivesShadows = gl.GetUniformLocation(name, "receivesShadows");
        // A location of -1 means that the linked program has no such uniform; the later checks for
        // >= 0 rest on that.
        _motions = gl.GetUniformLocation(name, "motions");
        WritesGlow = shader is not null && gl.GetFragDataLocation(name, "glow") == 1;
        // Uniform1 writes to the program in use, so this comes before units are given to samplers.
        gl.UseProgram(name);
        // Motions come before the other textures and so get unit 0, the number that SetArrays
        // binds to. Without motions, unit 0 goes to the first texture in the loop.
        if (_motions >= 0)
            gl.Uniform1(_motions, TextureCount++);
        var count = gl.GetProgram(name, ProgramPropertyARB.ActiveUniforms);
        for (uint i = 0; i < count; i++)
        {
            var uniform = gl.GetActiveUniform(name, i, out _, out UniformType type);
            var location = gl.GetUniformLocation(name, uniform);
            // Uniforms inside blocks have no location. The other two are written by SetArrays and
            // must not be overwritten from a material.
            if (location < 0 || location == _receivesShadows || location == _motions)
                continue;
            // Such a uniform holds where an array begins. It is filed under its name without the
            // suffix, which is how SetArrays matches it to the arrays of a draw.
            if (uniform.EndsWith(ShaderSource.ArraySuffix, StringComparison.Ordinal))
            {
                _arrays.Add((ShaderProperty.Id(uniform[..^ShaderSource.ArraySuffix.Length]), location));
                continue;
            }
            // Without the suffix the uniform gets the same id as the property, and so finds the
            // value that was set under the plain name.
            if (uniform.EndsWith(ShaderSource.OwnSuffix, StringComparison.Ordinal))
                uniform = uniform[..^ShaderSource.OwnSuffix.Length];
            // -1 marks a plain value. Samplers of kinds other than Sampler2D keep it too, and Set
            // then passes over them.
            var unit = -1;
            if (type is UniformType.Sampler2D or Image2D)
            {
                // An image also uses up a number, but isn't told it here: SetUniforms hands its
                // location and unit to BindImage.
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
        // GLSL wants the version before any other code, so it is put in front of the kernel.
        var name = Link(gl, $"{shader.Name}, kernel {kernel}", (ShaderType.ComputeShader, $"#version 430 core\n{shader.Kernels[kernel]}"));
        return name == 0 ? null : new(gl, name, null);
    }

    /// <summary>Sets what the material, the shader and the globals say. The program has to be in use.</summary>
    public void SetUniforms(Material material, Texture? source, OpenGlDevice device)
    {
        var given = (material, material.Version, ShaderGlobals.Values.Version);
        // A program keeps its uniforms while others are in use. If neither the material nor the
        // globals have changed, plain values are still right and are skipped; textures are bound
        // again, since the units are shared with other programs.
        var isKnown = _given == given;
        _given = given;
        foreach (var uniform in _uniforms)
        {
            if (uniform.Unit >= 0)
            {
                // The source takes the place of _MainTex. Next comes the material, which also
                // decides where its shader merely declares the property; the globals are asked
                // only if neither knows it.
                if (source is not null && uniform.Property == SourceId)
                    device.BindTexture(uniform.Unit, source);
                else if (material.Values.TryGet(uniform.Property, out Texture? texture)
                    || material.Shader.FindProperty(uniform.Property) is not null)
                    device.BindTexture(uniform.Unit, texture);
                else
                    device.BindTexture(uniform.Unit, ShaderGlobals.GetTexture(uniform.Property), isGlobal: true);
            }
            else if (!isKnown)
                Set(uniform, material);
        }
    }

    /// <summary>
    /// Fills the program from a table alone, with no fallback to globals. A plain value that the
    /// table lacks keeps what the program had before, while a texture is still bound with what
    /// TryGet gave.
    /// </summary>
    public void SetUniforms(PropertyTable values, OpenGlDevice device)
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
    public void SetArrays(in DrawCall call, ReadOnlySpan<InstanceArray> arrays, OpenGlDevice device)
    {
        if (call.Mesh.Motions is not null && _motions >= 0)
            device.BindTexture(0, call.Mesh.Motions);
        if (_receivesShadows >= 0)
            _gl.Uniform1(_receivesShadows, call.ReceivesShadows ? 1 : 0);
        foreach (var (property, location) in _arrays)
        {
            // Stays -1 if the draw brings no array for this property, which replaces the position
            // left by an earlier draw. If two arrays share a property, the last one counts.
            var first = -1;
            foreach (var array in arrays)
            {
                if (array.Property == property)
                    first = array.First;
            }
            _gl.Uniform1(location, first);
        }
    }

    public void Delete() => _gl.DeleteProgram(Name);

    private void Set(in Uniform uniform, Material material)
    {
        // Matrices come from the globals alone; one in the material isn't looked at.
        if (uniform.Type == UniformType.FloatMat4)
        {
            var matrix = ShaderGlobals.GetMatrix(uniform.Property);
            _gl.UniformMatrix4(uniform.Location, 1, false, (float*)&matrix);
            return;
        }
        var value = material.Has(uniform.Property) ? material.GetVector(uniform.Property) : ShaderGlobals.GetVector(uniform.Property);
        Set(uniform, value);
    }

    private void Set(in Uniform uniform, float4 value)
    {
        // Values arrive as four numbers, of which as many are sent as the type holds: a FloatVec2
        // gets X and Y. Types without a case are left unset.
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

    /// <summary>
    /// Returns 0 if linking fails. A stage that doesn't compile is logged but still attached, so
    /// that the other stages report their errors too; linking then fails and the program is
    /// deleted.
    /// </summary>
    private static uint Link(GL gl, string what, params ReadOnlySpan<(ShaderType Type, string Code)> stages)
    {
        var program = gl.CreateProgram();
        Span<uint> made = stackalloc uint[stages.Length];
        for (var i = 0; i < stages.Length; i++)
        {
            var (type, code) = stages[i];
            var stage = made[i] = gl.CreateShader(type);
            gl.ShaderSource(stage, code);
            gl.CompileShader(stage);
            if (gl.GetShader(stage, ShaderParameterName.CompileStatus) == 0)
                ConsoleLog.Error($"The shader {what} can't be compiled: {gl.GetShaderInfoLog(stage)}");
            gl.AttachShader(program, stage);
        }
        gl.LinkProgram(program);
        foreach (var stage in made)
        {
            // Drivers keep the code of all shaders that a program still has.
            gl.DetachShader(program, stage);
            // A shader that is still attached would only be marked for deletion, hence the order
            // of these two calls.
            gl.DeleteShader(stage);
        }
        if (gl.GetProgram(program, ProgramPropertyARB.LinkStatus) != 0)
            return program;
        ConsoleLog.Error($"The shader {what} can't be linked: {gl.GetProgramInfoLog(program)}");
        gl.DeleteProgram(program);
        return 0;
    }

    /// <summary>
    /// Property is the id under which values are looked up, Location is where the driver takes
    /// them, and Unit is -1 unless it is a texture or image.
    /// </summary>
    private readonly record struct Uniform(int Property, int Location, UniformType Type, int Unit);
}
