/*
 * Carries out drawing commands on the OpenGL context of a window, and makes the driver's
 * counterparts of engine textures, meshes and shaders when they are first needed. A frame runs
 * from SetTarget through Clear, SetView and SetInstances to Draw, and Present ends it; Draw uses
 * the target, view and instance data that were set last. Drawing into several samples only marks a
 * texture as unmerged, and Merge brings the samples together once somebody reads it. Bound
 * textures, the program and the render state are remembered to spare driver calls, so a change
 * made past these fields has to keep them true.
 */
using System.Runtime.InteropServices;
using Engine.Machine;
using Engine.Maths;
using Engine.Objects;
using Engine.Window;
using Silk.NET.OpenGL;

namespace Engine.Drawing.OpenGl;

/// <summary>Draws in a window with OpenGL 4.3.</summary>
public sealed unsafe class OpenGlDevice : IDrawingDevice
{
    /// <summary>
    /// Find makes new textures on this unit. It lies just past the end of _bound, so programs can
    /// use units 0 to 30 and the cache never has to know what is bound here.
    /// </summary>
    internal const TextureUnit SpareUnit = TextureUnit.Texture31;

    private readonly GameWindow _window;
    private readonly GL _gl;
    private readonly Dictionary<int, GlTexture> _textures = [];
    private readonly Dictionary<int, GlMesh> _meshes = [];
    /// <summary>
    /// A null value means that making the program gave none. It stays in the table, so the same
    /// variant isn't tried again at each draw. Compute kernels share the table, with the kernel as
    /// pass and 0 as keywords.
    /// </summary>
    private readonly Dictionary<(int Shader, int Pass, uint Keywords), GlProgram?> _programs = [];
    /// <summary>
    /// The key holds the instance ids of the two render textures. Where a target brings its own
    /// depth, both are the same.
    /// </summary>
    private readonly Dictionary<(int Colour, int Depth), uint> _framebuffers = [];
    // Read like the palette of models, so that drivers have one program for both.
    private readonly Texture2D _white = new(1, 1) { Filter = TextureFilter.Point, Wrap = TextureWrap.Clamp };
    private readonly Texture2D _nothing = new(1, 1) { Filter = TextureFilter.Point, Wrap = TextureWrap.Clamp };
    private readonly uint _view;
    private readonly uint _instances;
    private readonly uint _defaults;
    private readonly uint _reader;
    private readonly uint _writer;
    /// <summary>
    /// The texture name last bound to each unit, where 0 makes the next BindTexture bind again.
    /// </summary>
    private readonly uint[] _bound = new uint[SpareUnit - TextureUnit.Texture0];

    /// <summary>
    /// A copy of what SetInstances got, because a span can't be kept in a field. It only grows, so
    /// entries past the last copy are left from earlier calls.
    /// </summary>
    private InstanceArray[] _arrays = [];
    private RenderTexture? _target;
    /// <summary>
    /// Where the depth of the current target lies, which may be another texture than _target. Its
    /// IsDepthClear flag is therefore shared by all colour targets that borrow this depth.
    /// </summary>
    private GlTexture? _depths;
    /// <summary>
    /// Null until the first Apply, which for that reason sets everything.
    /// </summary>
    private RenderState? _state;
    private uint _framebuffer;
    private bool _glows;
    private bool _writesGlow;
    private GlProgram? _program;

    public OpenGlDevice(GameWindow window)
    {
        DriverMemory.Keep();
        _window = window;
        _gl = window.Gl;
        _white.SetPixels([255, 255, 255, 255]);
        _view = _gl.GenBuffer();
        _instances = _gl.GenBuffer();
        _reader = _gl.GenFramebuffer();
        _writer = _gl.GenFramebuffer();
        _gl.FrontFace(FrontFaceDirection.CW);
        _gl.Disable(EnableCap.Dither);
        _defaults = GlMesh.MakeDefaults(_gl);
    }

    public (int Width, int Height) WindowSize => _window.PixelSize;

    public bool CanDrawInto(TextureFormat format)
    {
        // Signed targets are the one format here that 4.3 leaves to the driver.
        if (format != TextureFormat.Rg16Signed)
            return true;
        var sized = (InternalFormat)GlTexture.Sized(format);
        // Only full support counts. A driver that reports support with caveats gets the answer no.
        _gl.GetInternalformat(TextureTarget.Texture2D, sized, InternalFormatPName.FramebufferRenderable, 1, out int support);
        return support == (int)GLEnum.FullSupport;
    }

    public void SetTarget(RenderTexture colour, RenderTexture? depth)
    {
        _target = colour;
        depth ??= colour;
        // Glow is a second colour output, and only there when the target uses its own depth. With
        // a borrowed depth the pair gets a framebuffer with one output.
        var glows = colour.Glow is not null && depth == colour;
        var surface = Find(colour);
        var depths = _depths = Find(depth);
        // All attachments of a framebuffer need the same number of samples, so the colour follows
        // the depth: a colour with 1 sample and a depth with 4 gives a colour with 4. Framebuffers
        // made with the old count go first, and the lookup below then makes a new one.
        if (surface.SampleCount != depths.SampleCount)
        {
            DeleteFramebuffers(colour);
            surface.Smooth(depths.SampleCount);
        }
        var pair = (colour.InstanceId, depth.InstanceId);
        if (_framebuffers.TryGetValue(pair, out _framebuffer))
            _gl.BindFramebuffer(FramebufferTarget.Framebuffer, _framebuffer);
        else
        {
            _framebuffer = _gl.GenFramebuffer();
            _framebuffers.Add(pair, _framebuffer);
            _gl.BindFramebuffer(FramebufferTarget.Framebuffer, _framebuffer);
            Attach(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, surface, surface.Samples != 0);
            if (glows)
            {
                var glow = Find(colour.Glow!);
                Attach(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment1, glow, glow.Samples != 0);
                // The list of outputs belongs to the framebuffer, so setting it once here is
                // enough. Without it only the first attachment would be written.
                _gl.DrawBuffers([GLEnum.ColorAttachment0, GLEnum.ColorAttachment1]);
            }
            if (depths.Depth != 0)
            {
                _gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthStencilAttachment,
                    RenderbufferTarget.Renderbuffer, depths.Depth);
            }
            // This is checked only when the framebuffer is made. An incomplete one stays in the
            // table, so the error is logged once and not in each frame.
            var status = _gl.CheckFramebufferStatus(FramebufferTarget.Framebuffer);
            if (status != GLEnum.FramebufferComplete)
                ConsoleLog.Error($"The graphics driver can't draw into {colour.Format} with {surface.SampleCount} samples: {status}.");
        }
        _glows = glows;
        // The viewport belongs to the context and not to the framebuffer, so it is also set when a
        // known framebuffer is bound.
        _gl.Viewport(0, 0, (uint)colour.Width, (uint)colour.Height);
    }

    public void Clear(ClearFlags what, float4 colour)
    {
        // Clearing obeys the masks of the draws before.
        Apply(RenderState.Default, writesGlow: true);
        if ((what & ClearFlags.Colour) != 0)
        {
            _gl.ClearBuffer(BufferKind.Color, 0, [colour.X, colour.Y, colour.Z, colour.W]);
            if (_glows)
                _gl.ClearBuffer(BufferKind.Color, 1, [0f, 0f, 0f, 0f]);
        }
        // Depth that nothing has written since its last clear is left alone. Draw takes the flag
        // away as soon as a state may write depth or stencil.
        if ((what & ClearFlags.Depth) != 0 && !_depths!.IsDepthClear)
        {
            // The mask also limits clearing, so all eight bits are opened past the remembered
            // state. The next Apply that changes anything sets the mask again.
            _gl.StencilMask(255);
            _gl.ClearBuffer(GLEnum.DepthStencil, 0, 1, 0);
            _depths.IsDepthClear = true;
        }
        MarkDrawn();
    }

    public void SetView(in ViewValues view)
    {
        var toWorld = view.View.Inverse();
        // The order has to match ViewBlock in ShaderSource: two matrices of four columns each and
        // five vectors, 13 in all. The eye is the camera's position, with W from the projection's
        // last column, which is 0 for a perspective view and 1 for an orthographic one.
        ReadOnlySpan<float4> values = [
            view.View.c0, view.View.c1, view.View.c2, view.View.c3,
            view.Projection.c0, view.Projection.c1, view.Projection.c2, view.Projection.c3,
            toWorld.c3 with { W = view.Projection.c3.W }, toWorld.c2,
            new(view.Width, view.Height, 1f / view.Width, 1f / view.Height),
            new(GameTime.Time, 0, 0, 0),
            new(view.IsFinished ? 1 : 0, view.HasHaze ? 1 : 0, 0, 0)];
        // Binding to the numbered place also binds the buffer to the general target, which is the
        // one BufferData fills. So the binding has to come first.
        _gl.BindBufferBase(BufferTargetARB.UniformBuffer, GlProgram.ViewBinding, _view);
        _gl.BufferData(BufferTargetARB.UniformBuffer, values, BufferUsageARB.StreamDraw);
    }

    public void SetInstances(ReadOnlySpan<float4> data, ReadOnlySpan<InstanceArray> arrays)
    {
        // The room at least doubles when it is too small: with 4 places and 5 arrays it becomes 8.
        if (_arrays.Length < arrays.Length)
            _arrays = new InstanceArray[Math.Max(arrays.Length, _arrays.Length * 2)];
        arrays.CopyTo(_arrays);
        // The arrays are already stored by now, but the buffer keeps its earlier contents.
        if (data.IsEmpty)
            return;
        _gl.BindBufferBase(BufferTargetARB.ShaderStorageBuffer, GlProgram.InstanceBinding, _instances);
        _gl.BufferData(BufferTargetARB.ShaderStorageBuffer, data, BufferUsageARB.StreamDraw);
    }

    public void Draw(in DrawCall call)
    {
        var part = call.Mesh.GetSubMesh(call.SubMesh);
        // The program is looked up before the part is checked for indices, so a draw of an empty
        // part still gets its program made ahead of time.
        if (FindProgram(call) is not { } program)
            return;
        // The driver uses a new program already.
        Use(program);
        // Leaving only after Use keeps _program in step with the driver. An earlier return would
        // let a later draw skip UseProgram while another program is in use.
        if (part.IndexCount == 0)
            return;
        program.SetUniforms(call.Material, call.Source, this);
        program.SetArrays(call, _arrays.AsSpan(call.FirstArray, call.Arrays), this);
        Apply(call.State, program.WritesGlow);
        // Whether a pixel really gets written isn't known here, so a state that could write is
        // enough. A wrong guess costs one needless clear, whereas a missed one would leave old
        // depth in the picture.
        if (call.State.WritesDepth || call.State.Stencil != StencilState.None)
            _depths!.IsDepthClear = false;

        // The reference points into the table itself, so nothing may be added to _meshes while it
        // is in use.
        ref var mesh = ref CollectionsMarshal.GetValueRefOrAddDefault(_meshes, call.Mesh.InstanceId, out _);
        mesh ??= new(_gl, _instances, _defaults);
        if (!mesh.Bind(call.Mesh))
            return;
        // Without a list of ranges the whole part is drawn, and the loop below does nothing.
        // Otherwise only the listed ranges are drawn, all with the same instances.
        if (call.Seen.IsEmpty)
            DrawPart(call, part);
        foreach (var seen in call.Seen.Span)
            DrawPart(call, seen);
        MarkDrawn();
    }

    private void DrawPart(in DrawCall call, SubMesh part)
    {
        // FirstMatrix counts vectors of four numbers, and a matrix takes four of them: 24 means
        // instance 6. It has to be a multiple of 4, as the division drops the rest. The first
        // instance shifts only the instanced vertex attributes, while gl_InstanceID still starts
        // at 0, so property arrays carry a start of their own.
        var (indices, instances, firstInstance) = ((uint)part.IndexCount, (uint)call.Count, (uint)call.FirstMatrix / 4);
        // A mesh without indices uses the same range for its vertices: FirstIndex is the first
        // vertex and IndexCount their number.
        if (call.Mesh.Indices.IsEmpty)
            _gl.DrawArraysInstancedBaseInstance(PrimitiveType.Triangles, part.FirstIndex, indices, instances, firstInstance);
        else
        {
            // OpenGL wants the start in bytes, passed as a pointer: index 300 becomes 1200.
            _gl.DrawElementsInstancedBaseInstance(PrimitiveType.Triangles, indices, DrawElementsType.UnsignedInt,
                (void*)(part.FirstIndex * sizeof(int)), instances, firstInstance);
        }
    }

    public void Compute(ComputeShader shader, int kernel, int3 groups)
    {
        ref var program = ref CollectionsMarshal.GetValueRefOrAddDefault(_programs, (shader.InstanceId, kernel, 0u), out var isKnown);
        if (!isKnown)
            program = GlProgram.Make(_gl, shader, kernel);
        if (program is null)
            return;
        Use(program);
        program.SetUniforms(shader.Values[kernel], this);
        _gl.DispatchCompute((uint)groups.x, (uint)groups.y, (uint)groups.z);
        // What a kernel writes isn't otherwise sure to be seen by the commands after it. This
        // waits for all kinds of access, so callers needn't say how they will read the results.
        _gl.MemoryBarrier(MemoryBarrierMask.AllBarrierBits);
    }

    public void Copy(RenderTexture source, RenderTexture target)
    {
        var (from, to) = (Find(source), Find(target));
        // The copy reads the plain texture, which is out of date as long as drawn samples are
        // unmerged.
        Merge(from, source);
        // The copy also writes the plain texture, so a target with several samples is brought down
        // to one. Its framebuffers were made with the old count and have to go too.
        if (to.SampleCount > 1)
        {
            DeleteFramebuffers(target);
            to.Smooth(1);
        }
        const CopyImageSubDataTarget kind = CopyImageSubDataTarget.Texture2D;
        _gl.CopyImageSubData(from.Name, kind, 0, 0, 0, 0, to.Name, kind, 0, 0, 0, 0, (uint)source.Width, (uint)source.Height, 1);
        if (from.Depth == 0 || to.Depth == 0)
            return;
        const CopyImageSubDataTarget buffer = (CopyImageSubDataTarget)GLEnum.Renderbuffer;
        _gl.CopyImageSubData(from.Depth, buffer, 0, 0, 0, 0, to.Depth, buffer, 0, 0, 0, 0, (uint)source.Width, (uint)source.Height, 1);
        // The flag travels with the depth, or a later Clear of the target could be skipped
        // although the copied depth isn't clear. When either side has no depth, the flag stays as
        // it was.
        to.IsDepthClear = from.IsDepthClear;
    }

    public void Read(RenderTexture source, Span<byte> pixels)
    {
        var (format, type) = GlTexture.Layout(source.Format);
        BeginReading(source);
        // Rows are packed without gaps. OpenGL otherwise rounds each row up to 4 bytes, so one of
        // 5 bytes would take 8. ReadPixels gets only a pointer, so the span has to hold the whole
        // picture.
        _gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        fixed (byte* place = pixels)
            _gl.ReadPixels(0, 0, (uint)source.Width, (uint)source.Height, format, type, place);
    }

    public void Present(RenderTexture picture)
    {
        BeginReading(picture);
        // Name 0 is the window itself. It stays bound for drawing afterwards, so the next frame
        // has to begin with SetTarget.
        _gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, 0);
        _gl.BlitFramebuffer(0, 0, picture.Width, picture.Height, 0, 0, picture.Width, picture.Height,
            ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        _window.Present();
    }

    public void Free(EngineObject resource)
    {
        if (_meshes.Remove(resource.InstanceId, out var mesh))
            mesh.Delete();
        if (_textures.Remove(resource.InstanceId, out var texture))
        {
            // Framebuffers are found through the texture's id, on the colour or the depth side,
            // and would otherwise stay in the table with an attachment that is gone.
            DeleteFramebuffers(resource);
            texture.Delete();
            // The next texture may get the same name, and has to be bound then.
            _bound.AsSpan().Replace(texture.Name, 0u);
        }
        if (resource is not (Shader or ComputeShader))
            return;
        // One shader can have many programs, one for each pass and set of keywords. Null entries
        // are removed as well. A Dictionary allows removing while it is enumerated, but not
        // adding.
        foreach (var (key, program) in _programs)
        {
            if (key.Shader != resource.InstanceId)
                continue;
            program?.Delete();
            _programs.Remove(key);
        }
    }

    /// <summary>
    /// The context has to be current still, since each Delete is a call to the driver.
    /// </summary>
    public void Dispose()
    {
        foreach (var mesh in _meshes.Values)
            mesh.Delete();
        foreach (var texture in _textures.Values)
            texture.Delete();
        foreach (var program in _programs.Values)
            program?.Delete();
        foreach (var framebuffer in _framebuffers.Values)
            _gl.DeleteFramebuffer(framebuffer);
        _gl.DeleteFramebuffer(_reader);
        _gl.DeleteFramebuffer(_writer);
        _gl.DeleteBuffer(_view);
        _gl.DeleteBuffer(_defaults);
        _gl.DeleteBuffer(_instances);
    }

    /// <summary>Binds the texture to this unit of the program. A material's missing texture is white, a global one transparent.</summary>
    internal void BindTexture(int unit, Texture? texture, bool isGlobal = false)
    {
        if (Lifetime.IsMissing(texture))
            texture = isGlobal ? _nothing : _white;
        // Find may switch to the spare unit and Merge binds other framebuffers, so both come
        // before the unit is chosen.
        var own = Find(texture);
        Merge(own, texture);
        // The unit is chosen even if the texture is bound already, because Refresh below needs it
        // to be the active one with this texture on it.
        _gl.ActiveTexture(TextureUnit.Texture0 + unit);
        if (_bound[unit] != own.Name)
        {
            _gl.BindTexture(TextureTarget.Texture2D, own.Name);
            _bound[unit] = own.Name;
        }
        own.Refresh();
    }

    internal void BindImage(int location, int unit, Texture? texture)
    {
        if (Lifetime.IsMissing(texture))
            return;
        // This sets a uniform of the program in use, so Use has to come before. A missing texture
        // leaves both the uniform and the image unit as they were.
        _gl.Uniform1(location, unit);
        var format = (InternalFormat)GlTexture.Sized(texture.Format);
        _gl.BindImageTexture((uint)unit, Find(texture).Name, 0, false, 0, BufferAccessARB.ReadWrite, format);
    }

    private GlTexture Find(Texture texture)
    {
        ref var own = ref CollectionsMarshal.GetValueRefOrAddDefault(_textures, texture.InstanceId, out _);
        if (own is not null)
            return own;
        // Making it binds it, and no draw may lose a texture to that.
        _gl.ActiveTexture(SpareUnit);
        return own = new(_gl, texture);
    }

    private GlProgram? FindProgram(in DrawCall call)
    {
        var (shader, pass) = (call.Material.Shader, call.Pass);
        // The lower bits are the keywords of the material and the global ones this shader knows.
        // The two highest bits are added for instanced arrays and for meshes with motions, so each
        // combination gets a program of its own.
        var keywords = call.Material.KeywordMask | shader.MaskOf(ShaderGlobals.Keywords);
        if (call.Arrays > 0)
            keywords |= ShaderSource.HasArrays;
        if (call.Mesh.Motions is not null)
            keywords |= ShaderSource.Moves;
        ref var program = ref CollectionsMarshal.GetValueRefOrAddDefault(_programs, (shader.InstanceId, pass, keywords), out var isKnown);
        if (!isKnown)
            program = GlProgram.Make(_gl, shader, pass, keywords);
        return program;
    }

    private void Use(GlProgram program)
    {
        if (_program == program)
            return;
        _program = program;
        _gl.UseProgram(program.Name);
    }

    private void MarkDrawn()
    {
        var target = Find(_target!);
        // With a single sample the drawing went straight into the texture, and there is nothing to
        // merge. Glow is only drawn together with the target, so it takes the same answer.
        target.IsUnmerged = target.Samples != 0;
        if (_glows)
            Find(_target!.Glow!).IsUnmerged = target.Samples != 0;
    }

    /// <summary>Brings what was drawn with several samples into the texture.</summary>
    private void Merge(GlTexture own, Texture texture)
    {
        if (!own.IsUnmerged)
            return;
        own.IsUnmerged = false;
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, _reader);
        Attach(FramebufferTarget.ReadFramebuffer, FramebufferAttachment.ColorAttachment0, own, hasSamples: true);
        _gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, _writer);
        Attach(FramebufferTarget.DrawFramebuffer, FramebufferAttachment.ColorAttachment0, own, hasSamples: false);
        // Between framebuffers with different sample counts a blit averages the samples. OpenGL
        // demands rectangles of equal size for that.
        _gl.BlitFramebuffer(0, 0, texture.Width, texture.Height, 0, 0, texture.Width, texture.Height,
            ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        // Merging can happen in the middle of a draw, when a texture is bound. Binding to both
        // reading and drawing puts the current target back, so that the draw goes where it should.
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, _framebuffer);
    }

    private void BeginReading(RenderTexture source)
    {
        var own = Find(source);
        // Merge uses _reader too and binds the current target again at its end, so it has to be
        // done before _reader is set up here.
        Merge(own, source);
        _gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, _reader);
        Attach(FramebufferTarget.ReadFramebuffer, FramebufferAttachment.ColorAttachment0, own, hasSamples: false);
    }

    private void Attach(FramebufferTarget to, FramebufferAttachment place, GlTexture texture, bool hasSamples)
    {
        // Several samples live in a renderbuffer, the merged picture in a texture, and each has
        // its own call.
        if (hasSamples)
            _gl.FramebufferRenderbuffer(to, place, RenderbufferTarget.Renderbuffer, texture.Samples);
        else
            _gl.FramebufferTexture2D(to, place, TextureTarget.Texture2D, texture.Name, 0);
    }

    private void DeleteFramebuffers(EngineObject texture)
    {
        foreach (var (key, framebuffer) in _framebuffers)
        {
            if (key.Colour != texture.InstanceId && key.Depth != texture.InstanceId)
                continue;
            _gl.DeleteFramebuffer(framebuffer);
            _framebuffers.Remove(key);
        }
    }

    private void Apply(in RenderState state, bool writesGlow)
    {
        if (_state == state && _writesGlow == writesGlow)
            return;
        // Before the first call the left side is null, which differs from each mode, so culling
        // gets set then too.
        if (_state?.Cull != state.Cull)
        {
            Switch(EnableCap.CullFace, state.Cull != CullMode.None);
            _gl.CullFace(state.Cull == CullMode.Front ? TriangleFace.Front : TriangleFace.Back);
        }
        // OpenGL writes no depth while the test is off. A state that always passes but writes
        // depth therefore needs the test on.
        Switch(EnableCap.DepthTest, state.Depth != CompareFunction.Always || state.WritesDepth);
        _gl.DepthFunc((DepthFunction)Compare(state.Depth));
        _gl.DepthMask(state.WritesDepth);

        var (source, target) = (Factor(state.Source), Factor(state.Target));
        Switch(EnableCap.Blend, !state.Replaces);
        _gl.BlendFuncSeparate(source, target, Factor(state.SourceAlpha), Factor(state.TargetAlpha));
        _gl.BlendEquation(state.Blend switch
        {
            BlendOperation.Subtract => BlendEquationModeEXT.FuncSubtract,
            BlendOperation.ReverseSubtract => BlendEquationModeEXT.FuncReverseSubtract,
            BlendOperation.Minimum => BlendEquationModeEXT.Min,
            BlendOperation.Maximum => BlendEquationModeEXT.Max,
            _ => BlendEquationModeEXT.FuncAdd,
        });

        var channels = state.Channels;
        _gl.ColorMask((channels & ColourChannels.Red) != 0, (channels & ColourChannels.Green) != 0,
            (channels & ColourChannels.Blue) != 0, (channels & ColourChannels.Alpha) != 0);
        // The call without an index sets the mask of all outputs, so the one for glow has to
        // follow it. The channels of the state don't apply to glow: it is written whole or not at
        // all.
        _gl.ColorMask(1, writesGlow, writesGlow, writesGlow, writesGlow);

        var stencil = state.Stencil;
        Switch(EnableCap.StencilTest, stencil != StencilState.None);
        _gl.StencilFunc((StencilFunction)Compare(stencil.Compare), stencil.Reference, (uint)stencil.ReadMask);
        _gl.StencilOp(Operation(stencil.Fail), Operation(stencil.DepthFail), Operation(stencil.Pass));
        _gl.StencilMask((uint)stencil.WriteMask);
        _state = state;
        _writesGlow = writesGlow;
    }

    private void Switch(EnableCap what, bool on)
    {
        if (on)
            _gl.Enable(what);
        else
            _gl.Disable(what);
    }

    /// <summary>
    /// OpenGL numbers its comparisons in a row from Never, so CompareFunction has to keep the same
    /// order: 0 is Never, 1 Less, 2 Equal, 3 LessOrEqual and so on up to 7, Always.
    /// </summary>
    private static GLEnum Compare(CompareFunction function) => GLEnum.Never + (int)function;

    /// <summary>
    /// One is also the answer for a factor that isn't listed, so a new BlendFactor needs its own
    /// line here.
    /// </summary>
    private static BlendingFactor Factor(BlendFactor factor) => factor switch
    {
        BlendFactor.Zero => BlendingFactor.Zero,
        BlendFactor.SourceColour => BlendingFactor.SrcColor,
        BlendFactor.OneMinusSourceColour => BlendingFactor.OneMinusSrcColor,
        BlendFactor.SourceAlpha => BlendingFactor.SrcAlpha,
        BlendFactor.OneMinusSourceAlpha => BlendingFactor.OneMinusSrcAlpha,
        BlendFactor.TargetColour => BlendingFactor.DstColor,
        BlendFactor.OneMinusTargetColour => BlendingFactor.OneMinusDstColor,
        BlendFactor.TargetAlpha => BlendingFactor.DstAlpha,
        BlendFactor.OneMinusTargetAlpha => BlendingFactor.OneMinusDstAlpha,
        _ => BlendingFactor.One,
    };

    /// <summary>
    /// An operation that isn't listed leaves the stencil as it is.
    /// </summary>
    private static StencilOp Operation(StencilOperation operation) => operation switch
    {
        StencilOperation.Zero => StencilOp.Zero,
        StencilOperation.Replace => StencilOp.Replace,
        StencilOperation.Invert => StencilOp.Invert,
        _ => StencilOp.Keep,
    };
}
