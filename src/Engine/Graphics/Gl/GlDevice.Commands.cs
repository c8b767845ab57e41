/*
 * Carries out recorded command lists with OpenGL calls. A list is walked twice: the first walk
 * prepares the materials and meshes of single draws, then the material buffer is bound, and the
 * second walk runs the commands in their order. Commands build on the state that earlier ones
 * leave behind, such as the target and its size, the clip rectangle, the view and the open scopes.
 * Draw lists, single meshes and full-screen passes all choose program, state and textures through
 * the same method. Fields remember the bound geometry page and instance records, so that repeated
 * binds are skipped. The vertex formats must have been made before anything is drawn.
 */
using System.Runtime.InteropServices;
using System.Text;
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

// Executes command lists. Nothing here decides what is drawn or in which order.
public sealed unsafe partial class GlDevice
{
    /// <summary>
    /// The view is a uniform buffer, the other slots are shader storage buffers. OpenGL numbers the
    /// slots of these two kinds separately, and shaders must declare the same numbers.
    /// </summary>
    private const uint ViewSlot = 0;
    private const uint RecordSlot = 1;
    private const uint MaterialSlot = 2;
    private const uint DrawValueSlot = 5;
    /// <summary>
    /// Binding points of the vertex array. MakeFormats ties attributes to them, and draw calls then
    /// exchange the buffers behind them without describing the layout again.
    /// </summary>
    private const uint VertexStream = 0;
    private const uint VisibleStream = 1;
    private const uint SkinStream = 2;
    private const uint BonesInput = 6, WeightsInput = 7;

    /// <summary>
    /// UTF-8 forms of scope names, kept so that a name is encoded once and not each time its scope
    /// opens.
    /// </summary>
    private readonly Dictionary<string, byte[]> _labels = [];
    private readonly Dictionary<(Vector4 Color, TextureShape Shape, bool Compares), Texture> _plainTextures = [];
    /// <summary>
    /// Names of the open scopes, innermost on top. Each Close must match an Open, since popping an
    /// empty stack throws.
    /// </summary>
    private readonly Stack<string> _scopes = new();
    private Material? _interface;
    private uint _meshFormat;
    /// <summary>
    /// A vertex array without attributes. OpenGL's core profile refuses to draw with none bound,
    /// even if the shader reads no vertex data.
    /// </summary>
    private uint _noFormat;
    /// <summary>
    /// The page whose buffers are bound in _meshFormat. Those bindings belong to the vertex array,
    /// so they outlast a switch to _noFormat and back.
    /// </summary>
    private GeometryPage? _page;
    private BufferRange _records;
    private uint _pairFrame;
    private bool _isClipped;
    /// <summary>
    /// Size in pixels of the current target's largest mip. Plain views are computed from it, so a
    /// target must be set before they are.
    /// </summary>
    private Int2 _targetSize;

    internal override void Execute(CommandList commands)
    {
        // Materials and meshes that only command lists use must be prepared before the first draw call.
        foreach (ref readonly Command command in commands.Commands)
        {
            if (command.Kind == CommandKind.Screen)
                Prepare((Material)command.First!, command.A);
            else if (command.Kind == CommandKind.Mesh)
            {
                // The material is in Second here, because First holds the mesh; screen commands
                // have their material in First.
                Prepare((Material)command.Second!, command.A);
                Meshes.Find((Mesh)command.First!);
            }
        }

        // Bound once for the whole list. Draws pick their material by its offset within this
        // range, so the materials are refreshed in the loop above before it is sent.
        Bind(BufferTargetARB.ShaderStorageBuffer, MaterialSlot, Materials.Send());
        foreach (ref readonly Command command in commands.Commands)
            Execute(command, commands.Numbers);
        // A list may end while it is clipping. The scissor test would then also cut the clears and
        // draws of whatever follows.
        EndClip();
    }

    internal override void DrawUi(in UiFrame picture)
    {
        // Texture number 0 means that there is no picture to show.
        if (picture.Texture == 0)
            return;

        _interface ??= new Material(Shaders.Get("interface"));
        _interface.SetKeyword("_TOP_FIRST", picture.IsTopRowFirst);
        Materials.Bind(_interface).Refresh();
        SetTarget(null, null, 0);
        DrawScreen(_interface, 0, picture.Texture);
    }

    /// <summary>
    /// What A to D, First and Second mean depends on the kind. Longer data lies in numbers, which
    /// the whole list shares: a Global command, for instance, names its property in A and takes C
    /// vectors starting at index B.
    /// </summary>
    private void Execute(in Command command, ReadOnlySpan<Vector4> numbers)
    {
        switch (command.Kind)
        {
            case CommandKind.Target:
                SetTarget((Texture?)command.First, (Texture?)command.Second, command.B);
                break;
            case CommandKind.TwoTargets:
                SetTargets((Texture)command.First!, (Texture)command.Second!);
                break;
            // No command ends clipping by itself. It lasts until the next change of target or the
            // end of the list.
            case CommandKind.Clip:
                _isClipped = true;
                Gl.Enable(EnableCap.ScissorTest);
                Gl.Scissor(command.A, command.B, (uint)command.C, (uint)command.D);
                break;
            // Changes the viewport alone. _targetSize stays that of the whole target, and so does
            // the screen size in a plain view set afterwards.
            case CommandKind.Area:
                Gl.Viewport(command.A, command.B, (uint)command.C, (uint)command.D);
                break;
            case CommandKind.FillColor:
                Fill(command.Value);
                break;
            case CommandKind.ClearDepth:
                State.OpenMasks();
                Gl.Clear(ClearBufferMask.DepthBufferBit);
                break;
            case CommandKind.View:
                Bind(BufferTargetARB.UniformBuffer, ViewSlot, command.Range);
                break;
            // The block is filled in now and not at recording, as it needs the size of the target
            // that is current at this point.
            case CommandKind.PlainView:
                SetView(numbers.Slice(command.A, CommandList.PlainViewNumbers));
                break;
            case CommandKind.Draw:
                Draw((DrawList)command.First!, command.A, command.B);
                break;
            case CommandKind.Screen:
                DrawScreen((Material)command.First!, command.A);
                break;
            case CommandKind.Mesh:
                DrawMesh(command, numbers[command.C..]);
                break;
            case CommandKind.Global:
                ShaderGlobals.Set(new ShaderProperty(command.A), numbers.Slice(command.B, command.C));
                break;
            case CommandKind.GlobalTexture:
                ShaderGlobals.SetTexture(new ShaderProperty(command.A), (Texture?)command.First);
                break;
            case CommandKind.Copy:
                Copy((Texture)command.First!, (Texture)command.Second!);
                break;
            case CommandKind.MakeMips:
                TextureOf((Texture)command.First!)!.MakeMips();
                break;
            case CommandKind.Open:
                Open((string)command.First!);
                break;
            case CommandKind.Close:
                Close();
                break;
        }
    }

    /// <summary>
    /// The target's old content is never invalidated: the zink driver would also drop what is drawn next, and desktop GPUs gain nothing.
    /// </summary>
    private void SetTarget(Texture? target, Texture? depth, int layer)
    {
        // The clip rectangle was given in pixels of the old target and means nothing for the new
        // one.
        EndClip();
        // Without a target, framebuffer 0 is the window, and depth and layer are ignored.
        State.SetFramebuffer(target is null ? 0 : TextureOf(target)!.BeginDrawing(depth is null ? null : TextureOf(depth), layer));
        _targetSize = target?.Info.SizeOf(0) ?? WindowSize;
        // Covers the whole target, so an Area command has an effect only if it comes after the
        // target's command.
        Gl.Viewport(0, 0, (uint)_targetSize.X, (uint)_targetSize.Y);
    }

    /// <summary>
    /// Draws into two flat textures at once, at their largest mip and without a depth buffer. The
    /// viewport follows the size of the first.
    /// </summary>
    private void SetTargets(Texture first, Texture second)
    {
        EndClip();
        (uint firstNumber, uint secondNumber) = (TextureOf(first)!.Number, TextureOf(second)!.Number);
        if (_pairFrame == 0)
            _pairFrame = Gl.GenFramebuffer();
        // Must come before the attachments, which go to whichever framebuffer is bound. One
        // framebuffer serves all pairs, so both textures are attached anew each time.
        State.SetFramebuffer(_pairFrame);
        Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, firstNumber, 0);
        Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment1, TextureTarget.Texture2D, secondNumber, 0);
        // A new framebuffer sends output to attachment 0 alone; without this call the second
        // texture would stay untouched.
        GLEnum* outputs = stackalloc GLEnum[] { GLEnum.ColorAttachment0, GLEnum.ColorAttachment1 };
        Gl.DrawBuffers(2, outputs);
        _targetSize = first.Info.SizeOf(0);
        Gl.Viewport(0, 0, (uint)_targetSize.X, (uint)_targetSize.Y);
    }

    private void EndClip()
    {
        if (_isClipped)
            Gl.Disable(EnableCap.ScissorTest);
        _isClipped = false;
    }

    private void Fill(Vector4 color)
    {
        // glClear obeys the write masks. If the last draw had turned off colour writes, the clear
        // would do nothing. It obeys the scissor test too, so under a clip just the rectangle is
        // filled.
        State.OpenMasks();
        Gl.ClearColor(color.X, color.Y, color.Z, color.W);
        Gl.Clear(ClearBufferMask.ColorBufferBit);
    }

    /// <summary>Sets a view without lights and atmosphere.</summary>
    private void SetView(ReadOnlySpan<Vector4> numbers)
    {
        // Each matrix takes four vectors: 0 to 3 hold Matrix, 4 to 7 Inverse, then 8 is the
        // position and 9 the forward direction. For a target of 1920 x 1080, Screen is (1920,
        // 1080, 1/1920, 1/1080).
        Span<ViewBlock> block = Allocate<ViewBlock>(1, out BufferRange range);
        block[0] = new ViewBlock
        {
            Matrix = MemoryMarshal.Cast<Vector4, Matrix4x4>(numbers)[0],
            Inverse = MemoryMarshal.Cast<Vector4, Matrix4x4>(numbers)[1],
            Position = numbers[8],
            Forward = numbers[9],
            Screen = new Vector4(_targetSize.X, _targetSize.Y, 1f / _targetSize.X, 1f / _targetSize.Y)
        };
        Bind(BufferTargetARB.UniformBuffer, ViewSlot, range);
    }

    /// <summary>
    /// The pass is requested for its side effect and the result dropped; DrawScreen and DrawMesh
    /// ask for the same pass again when they draw.
    /// </summary>
    private void Prepare(Material material, int pass)
    {
        MaterialBinding binding = Materials.Bind(material);
        binding.Refresh();
        binding.Pass(pass, isSkinned: false);
    }

    /// <summary>
    /// Draws the runs whose queue is at least fromQueue and less than belowQueue. With 10 and 20,
    /// queue 10 is drawn and queue 20 is not, so adjoining spans draw no run twice.
    /// </summary>
    private void Draw(DrawList list, int fromQueue, int belowQueue)
    {
        if (list.Runs.Count == 0)
            return;

        // Comes first, because vertex and index buffers are bound into the current vertex array.
        Gl.BindVertexArray(_meshFormat);
        Gl.BindVertexBuffer(VisibleStream, ((GlBuffer)list.Visible.Buffer).Number, list.Visible.Offset, sizeof(int));
        Gl.BindBuffer(BufferTargetARB.DrawIndirectBuffer, ((GlBuffer)list.SentCommands.Buffer).Number);
        UseRecords(list.Records);
        foreach (DrawRun run in list.Runs)
        {
            if (run.Queue < fromQueue || run.Queue >= belowQueue)
                continue;

            Use(run.Binding, run.IsMirrored);
            Use(run.Page);
            PrimitiveType shape = run.Binding.Program.Pass.Tessellation is null ? PrimitiveType.Triangles : PrimitiveType.Patches;
            if (!UseMultiDraw)
            {
                DrawEach(list, run, shape);
                continue;
            }

            // With an indirect buffer bound, this "pointer" is a byte offset into it. The stride
            // of 0 below says that commands lie tightly packed in OpenGL's layout of five 32-bit
            // numbers, which DrawCommand must therefore keep.
            nint first = list.SentCommands.Offset + run.FirstCommand * sizeof(DrawCommand);
            Gl.MultiDrawElementsIndirect(shape, DrawElementsType.UnsignedInt, (void*)first, (uint)run.Commands, 0);
            DrawCalls++;
        }
    }

    /// <summary>
    /// Draws without an indirect buffer. The offset of the instance buffer gives the first instance, since drivers that mix up one index
    /// of a draw call may mix up the other too.
    /// </summary>
    private void DrawEach(DrawList list, in DrawRun run, PrimitiveType shape)
    {
        uint visible = ((GlBuffer)list.Visible.Buffer).Number;
        foreach (ref readonly DrawCommand command in list.Commands.AsSpan(run.FirstCommand, run.Commands))
        {
            // If FirstVisible is 12, the stream starts 48 bytes later, and instance 0 reads entry
            // 12 of the visible list.
            Gl.BindVertexBuffer(VisibleStream, visible, list.Visible.Offset + command.FirstVisible * sizeof(int), sizeof(int));
            void* first = (void*)(command.FirstIndex * (nint)sizeof(int));
            Gl.DrawElementsInstancedBaseVertex(shape, (uint)command.Indices, DrawElementsType.UnsignedInt, first, (uint)command.Instances, command.FirstVertex);
            DrawCalls++;
        }
    }

    /// <param name="foreign">OpenGL number of a texture of another owner, for the first sampler; 0 for none.</param>
    private void DrawScreen(Material material, int pass, uint foreign = 0)
    {
        MaterialBinding binding = Materials.Bind(material);
        if (binding.Pass(pass, isSkinned: false) is not { } way)
            return;

        // There are no instance records here to carry the material's offset, so it is handed to
        // the program itself.
        Use(way);
        ((GlProgram)way.Program).SetMaterial(binding.Offset);
        // Must follow Use, which binds a texture to unit 0 as well if the program has samplers,
        // and would replace this one.
        if (foreign != 0)
            State.UseForeign(0, TextureTarget.Texture2D, foreign);
        // No vertex buffer is read: the vertex shader has to derive its three corners from the
        // vertex number.
        Gl.BindVertexArray(_noFormat);
        Gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        DrawCalls++;
    }

    /// <summary>
    /// Draws one submesh in several instances. The rows hold three vectors of matrix per instance,
    /// for all instances, and after them ValuesEach vectors per instance.
    /// </summary>
    private void DrawMesh(in Command command, ReadOnlySpan<Vector4> rows)
    {
        var mesh = (Mesh)command.First!;
        MaterialBinding binding = Materials.Bind((Material)command.Second!);
        MeshResource resource = Meshes.Find(mesh);
        // Set if any mesh was not ready and stays set, so that one later mesh that is ready does
        // not hide the gap.
        IsMeshMissing |= !resource.IsReady;
        if (!resource.IsReady || binding.Pass(command.A, isSkinned: false) is not { } way)
            return;

        int count = command.Instances;
        Span<InstanceRecord> records = Allocate<InstanceRecord>(count, out BufferRange recordRange);
        Span<int> numbers = Allocate<int>(count, out BufferRange visible);
        // With D at 0 and two values each, instances 0, 1 and 2 get the indices 0, 2 and 4.
        // Without values, all of them get D unchanged.
        for (int i = 0; i < count; i++)
        {
            // With values, Custom is the index of the instance's first one.
            var look = new InstanceLook(binding.Offset, Custom: (uint)(command.D + i * command.ValuesEach));
            records[i] = new InstanceRecord { Row0 = rows[3 * i], Row1 = rows[3 * i + 1], Row2 = rows[3 * i + 2], Look = look };
            // Nothing is culled here, so the visible list simply counts up. It is still needed,
            // since attribute 5 reads the instance's number from it.
            numbers[i] = i;
        }

        if (command.ValuesEach > 0)
        {
            // For two instances with two values each, rows 0 to 5 are matrices and rows 6 to 9 are
            // copied here.
            rows.Slice(3 * count, count * command.ValuesEach).CopyTo(Allocate<Vector4>(count * command.ValuesEach, out BufferRange values));
            Bind(BufferTargetARB.ShaderStorageBuffer, DrawValueSlot, values);
        }

        // The first instance decides for the whole call, because the state cannot change between
        // instances. Mirrored and unmirrored instances therefore belong in separate commands.
        Use(way, new InstanceRecord { Row0 = rows[0], Row1 = rows[1], Row2 = rows[2] }.IsMirrored);
        Gl.BindVertexArray(_meshFormat);
        Gl.BindVertexBuffer(VisibleStream, ((GlBuffer)visible.Buffer).Number, visible.Offset, sizeof(int));
        UseRecords(recordRange);
        Use(resource.Page);
        SubMesh part = mesh.SubMeshes[command.B];
        // Byte offset into the page's index buffer: a mesh at index 600 with a submesh at 30
        // starts at 630 * 4 = 2520. OpenGL adds FirstVertex to each index, so a mesh's indices
        // need not know its place in the page.
        void* first = (void*)((resource.FirstIndex + part.Start) * (nint)sizeof(int));
        Gl.DrawElementsInstancedBaseVertex(PrimitiveType.Triangles, (uint)part.Count, DrawElementsType.UnsignedInt, first, (uint)count, resource.FirstVertex);
        DrawCalls++;
    }

    /// <summary>
    /// Makes a pass current: program, fixed state and one texture for each sampler. The state is
    /// copied with the mirroring of this draw, so the shared binding stays as it is.
    /// </summary>
    private void Use(PassBinding binding, bool isMirrored = false)
    {
        var program = (GlProgram)binding.Program;
        _pixels?.Begin(_scopes.TryPeek(out string? scope) ? scope : "", program);
        State.Use(program);
        State.Use(binding.State with { IsMirrored = isMirrored });
        for (int unit = 0; unit < program.Samplers.Count; unit++)
        {
            // The unit is the sampler's place in the program, and binding.Textures has the same
            // order. A negative Index marks a sampler that is filled from the shader globals and
            // not from the material.
            ShaderSampler sampler = program.Samplers[unit];
            Texture? texture = sampler.Index < 0 ? ShaderGlobals.FindTexture(sampler.Property) : binding.Textures[unit];
            GlTexture? ready = texture is null ? null : TextureOf(texture);
            ready?.Resolve();
            if (ready is not { IsReady: true })
            {
                // Smoke and leaves get their shape from the texture's alpha: while that is being uploaded, they would be white squares.
                bool isClear = sampler.Index < 0 || ready is not null && (binding.State.Blends || binding.State.AlphaToCoverage);
                // An opaque pass, or a sampler that was given no texture at all, gets the default
                // from the shader's layout. Globals have no entry there and get zero in all
                // channels.
                ready = PlainFor(sampler, isClear ? Vector4.Zero : program.Shader.Layout.Textures[sampler.Index].Default);
            }

            State.Use(unit, ready.Target, ready.Number);
        }
    }

    /// <summary>Binds the buffers of a page. The vertex format of meshes must be bound already.</summary>
    private void Use(GeometryPage page)
    {
        if (_page == page)
            return;

        // Between two pages without skins, the skin attributes are already disabled and need no
        // calls.
        if (page.Skins is not null || _page?.Skins is not null)
            UseSkins((GlBuffer?)page.Skins);
        _page = page;
        Gl.BindVertexBuffer(VertexStream, ((GlBuffer)page.Vertices).Number, 0, (uint)sizeof(MeshVertex));
        Gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, ((GlBuffer)page.Indices).Number);
    }

    /// <summary>Vertex attributes without a buffer must be disabled, even if no program reads them.</summary>
    private void UseSkins(GlBuffer? skins)
    {
        Gl.BindVertexBuffer(SkinStream, skins?.Number ?? 0, 0, SkinVertex.Bytes);
        foreach (uint input in (ReadOnlySpan<uint>)[BonesInput, WeightsInput])
        {
            if (skins is null)
                Gl.DisableVertexAttribArray(input);
            else
                Gl.EnableVertexAttribArray(input);
        }
    }

    /// <summary>
    /// Draw may run several times on one list for different queues; the records are then bound just
    /// once.
    /// </summary>
    private void UseRecords(in BufferRange records)
    {
        if (_records == records)
            return;

        _records = records;
        Bind(BufferTargetARB.ShaderStorageBuffer, RecordSlot, records);
    }

    /// <summary>
    /// Shaders see the start of the range as index 0. OpenGL demands that its offset be a multiple
    /// of the alignment for this kind of buffer, so allocations must respect that.
    /// </summary>
    private void Bind(BufferTargetARB target, uint slot, in BufferRange range) =>
        Gl.BindBufferRange(target, slot, ((GlBuffer)range.Buffer).Number, range.Offset, (nuint)range.Bytes);

    /// <summary>
    /// ResolveInto returns true if it has done the copy itself. Otherwise the largest mip is copied
    /// with all layers, bit for bit: nothing is scaled or converted, so size and format must suit
    /// both textures.
    /// </summary>
    private void Copy(Texture source, Texture target)
    {
        if (TextureOf(source)!.ResolveInto(TextureOf(target)!))
            return;

        TextureInfo info = source.Info;
        GLEnum kind = info.Shape == TextureShape.Flat ? GLEnum.Texture2D : GLEnum.Texture2DArray;
        Gl.CopyImageSubData(TextureOf(source)!.Number, kind, 0, 0, 0, 0, TextureOf(target)!.Number, kind, 0, 0, 0, 0, (uint)info.Width, (uint)info.Height, (uint)info.Layers);
    }

    /// <summary>
    /// A texture that has no data yet, or data of another device, is handed to the uploads at its
    /// first use. Having a GlTexture does not mean that its pixels have arrived; check IsReady for
    /// that.
    /// </summary>
    private GlTexture? TextureOf(Texture texture)
    {
        if (texture.DeviceData is null || !texture.DeviceData.IsFrom(this))
            Uploads.Add(texture);
        return (GlTexture?)texture.DeviceData;
    }

    /// <summary>A texture of one pixel, for samplers whose texture is missing or not ready.</summary>
    private GlTexture PlainFor(ShaderSampler sampler, Vector4 color)
    {
        var key = (color, sampler.Shape, sampler.IsShadowMap);
        if (!_plainTextures.TryGetValue(key, out Texture? texture))
        {
            // Samplers that compare need a depth format; a colour texture would give them
            // undefined results.
            PixelFormat format = sampler.IsShadowMap ? PixelFormat.Depth32F : PixelFormat.Rgba8;
            texture = new Texture(new TextureInfo(1, 1, format) { Shape = sampler.Shape, Layers = sampler.Shape == TextureShape.Cube ? 6 : 1, IsShadowMap = sampler.IsShadowMap })
            {
                Name = "plain",
                FromBundle = true
            };
            _plainTextures.Add(key, texture);
            if (!sampler.IsShadowMap)
            {
                ReadOnlySpan<byte> pixel = [Byte(color.X), Byte(color.Y), Byte(color.Z), Byte(color.W)];
                for (int layer = 0; layer < texture.Info.Layers; layer++)
                    Write(texture, new RectInt(0, 0, 1, 1), pixel, layer: layer);
            }
        }

        return TextureOf(texture)!;

        // Expects 0 to 1. For example, 0.5 gives 127.5, which rounds to the even 128.
        static byte Byte(float value) => (byte)MathF.Round(value * 255);
    }

    /// <summary>
    /// Opens a named scope for timing and, if driver messages are on, for the log and frame
    /// debuggers. Scopes may nest.
    /// </summary>
    private void Open(string scope)
    {
        _scopes.Push(scope);
        _timers?.Open(scope);
        if (_messages is null)
            return;

        _messages.Scope = scope;
        if (!_labels.TryGetValue(scope, out byte[]? label))
            _labels.Add(scope, label = Encoding.UTF8.GetBytes(scope));
        fixed (byte* text = label)
            Gl.PushDebugGroup(DebugSource.DebugSourceApplication, 0, (uint)label.Length, text);
    }

    private void Close()
    {
        _scopes.Pop();
        _timers?.Close();
        // Use begins this count under the scope's name, so it must end with the scope, or later
        // draws would be added to it.
        _pixels?.End();
        if (_messages is null)
            return;

        // Messages belong to the enclosing scope again: after "shadows" inside "world" closes, the
        // name is "world".
        _messages.Scope = _scopes.TryPeek(out string? outer) ? outer : "";
        Gl.PopDebugGroup();
    }

    private void FreePlainThings()
    {
        foreach (Texture texture in _plainTextures.Values)
            texture.Dispose();
        State.Delete(_pairFrame);
        Gl.DeleteVertexArray(_meshFormat);
        Gl.DeleteVertexArray(_noFormat);
    }

    /// <summary>Describes the vertex layouts to OpenGL. Only attribute 5, the instance's number, advances per instance.</summary>
    private void MakeFormats()
    {
        _noFormat = Gl.GenVertexArray();
        _meshFormat = Gl.GenVertexArray();
        Gl.BindVertexArray(_meshFormat);
        // These five attributes fill 32 bytes: 12 for three floats, 4 and 4 for packed numbers, 8
        // for two floats and 4 for bytes. The fields of MeshVertex must lie at the same offsets.
        Input(0, 3, VertexAttribType.Float, false, 0);
        Input(1, 4, VertexAttribType.Int2101010Rev, true, 12);
        Input(2, 4, VertexAttribType.Int2101010Rev, true, 16);
        Input(3, 2, VertexAttribType.Float, false, 20);
        Input(4, 4, VertexAttribType.UnsignedByte, true, 28);

        Gl.EnableVertexAttribArray(5);
        // The integer variant hands the number to the shader unconverted; VertexAttribFormat would
        // turn it into a float.
        Gl.VertexAttribIFormat(5, 1, VertexAttribIType.UnsignedInt, 0);
        Gl.VertexAttribBinding(5, VisibleStream);
        Gl.VertexBindingDivisor(VisibleStream, 1);

        // Four numbers of 16 bits, two in each attribute component: see DriverFaults.
        Gl.VertexAttribIFormat(BonesInput, 2, VertexAttribIType.UnsignedInt, 0);
        // The weights start at byte 8, behind the two 32-bit numbers of the bones. Neither
        // attribute is enabled here; UseSkins does that when a page with skins is bound.
        Gl.VertexAttribFormat(WeightsInput, 4, VertexAttribType.UnsignedByte, true, 8);
        Gl.VertexAttribBinding(BonesInput, SkinStream);
        Gl.VertexAttribBinding(WeightsInput, SkinStream);

        // With isShare, integers are scaled to fractions, so a byte of 255 reaches the shader as
        // 1.
        void Input(uint number, int size, VertexAttribType type, bool isShare, uint offset)
        {
            Gl.EnableVertexAttribArray(number);
            Gl.VertexAttribFormat(number, size, type, isShare, offset);
            Gl.VertexAttribBinding(number, VertexStream);
        }
    }
}
