using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Drawing commands, recorded first and executed by the device as a whole. The renderer's passes share the frame's list; other code can
/// fill a list of its own and submit it at once.
/// </summary>
public sealed class CommandList
{
    /// <summary>Vectors of a plain view: two matrices, position and direction.</summary>
    internal const int PlainViewNumbers = 10;

    private readonly List<Command> _commands = [];
    private readonly List<Vector4> _numbers = [];

    internal ReadOnlySpan<Command> Commands => CollectionsMarshal.AsSpan(_commands);
    internal ReadOnlySpan<Vector4> Numbers => CollectionsMarshal.AsSpan(_numbers);

    /// <summary>Number of commands. Later ones can be removed with <see cref="Truncate"/>.</summary>
    internal int Length => _commands.Count;

    public void Clear()
    {
        _commands.Clear();
        _numbers.Clear();
    }

    /// <summary>Sets the render target; null is the window.</summary>
    public void SetTarget(RenderTexture? target) =>
        Add(new Command(CommandKind.Target) { First = target, Second = target?.Depth });

    /// <summary>Draws into one layer of a texture, without a depth buffer beside it.</summary>
    public void SetTarget(Texture target, int layer) => Add(new Command(CommandKind.Target) { First = target, B = layer });

    /// <summary>Draws into two flat textures of one size at once: the outputs 0 and 1 of the fragment program. There is no depth buffer.</summary>
    public void SetTargets(Texture first, Texture second) => Add(new Command(CommandKind.TwoTargets) { First = first, Second = second });

    /// <summary>Limits drawing to a part of the target, without scaling the image. Valid until the next target is set.</summary>
    public void SetScissor(RectInt area) => Add(new Command(CommandKind.Clip) { A = area.X, B = area.Y, C = area.Width, D = area.Height });

    /// <summary>Scales the image into a part of the target. Valid until the next target is set.</summary>
    public void SetViewport(RectInt area) => Add(new Command(CommandKind.Area) { A = area.X, B = area.Y, C = area.Width, D = area.Height });

    /// <summary>Fills the target, within the scissor. The colour is written as it is, without any conversion.</summary>
    public void ClearColor(Vector4 color) => Add(new Command(CommandKind.FillColor) { Value = color });

    /// <summary>Clears the depth buffer to the greatest distance.</summary>
    public void ClearDepth() => Add(new Command(CommandKind.ClearDepth));

    /// <summary>Sets the view for the following draw calls.</summary>
    public void SetView(in BufferRange viewBlock) => Add(new Command(CommandKind.View) { Range = viewBlock });

    /// <summary>Sets a view without lights and atmosphere, for drawing outside the frame. Set the target first.</summary>
    public void SetView(in CameraView view)
    {
        Add(new Command(CommandKind.PlainView) { A = _numbers.Count });
        Matrix4x4 matrix = view.Matrix;
        Matrix4x4 inverse = view.Inverse;
        _numbers.AddRange(MemoryMarshal.Cast<Matrix4x4, Vector4>(new ReadOnlySpan<Matrix4x4>(in matrix)));
        _numbers.AddRange(MemoryMarshal.Cast<Matrix4x4, Vector4>(new ReadOnlySpan<Matrix4x4>(in inverse)));
        _numbers.Add(new Vector4(view.Position, 0));
        _numbers.Add(new Vector4(view.Forward, view.IsOrthographic ? 1 : 0));
    }

    /// <summary>Draws the items of a list whose queue is in this range.</summary>
    public void Draw(DrawList list, int fromQueue = 0, int belowQueue = int.MaxValue) =>
        Add(new Command(CommandKind.Draw) { First = list, A = fromQueue, B = belowQueue });

    /// <summary>Runs a pass of the material over the viewport.</summary>
    public void DrawFullscreen(Material material, int pass = 0) =>
        Add(new Command(CommandKind.Screen) { First = material, A = pass });

    /// <summary>Draws a single mesh with a pass of the material. The view must have been set.</summary>
    public void DrawMesh(Mesh mesh, in Matrix4x4 matrix, Material material, int pass = 0, int subMesh = 0, uint custom = 0)
    {
        int at = _numbers.Count;
        AddRows(matrix);
        Add(new Command(CommandKind.Mesh) { First = mesh, Second = material, A = pass, B = subMesh, C = at, D = (int)custom, Instances = 1 });
    }

    /// <summary>Draws a mesh at many places in one call. The view must have been set.</summary>
    /// <param name="values">
    /// The same number of vectors for each instance, those of the first instance first. Vertex shaders read them with <c>drawValue</c> of
    /// drawvalues.glsl.
    /// </param>
    public void DrawInstanced(Mesh mesh, ReadOnlySpan<Matrix4x4> places, ReadOnlySpan<Vector4> values, Material material, int pass = 0, int subMesh = 0)
    {
        if (places.IsEmpty)
            return;
        if (values.Length % places.Length != 0)
            throw new ArgumentException($"{values.Length} values cannot be shared among {places.Length} instances.", nameof(values));

        int at = _numbers.Count;
        foreach (ref readonly Matrix4x4 matrix in places)
            AddRows(matrix);
        _numbers.AddRange(values);
        Add(new Command(CommandKind.Mesh)
        {
            First = mesh,
            Second = material,
            A = pass,
            B = subMesh,
            C = at,
            Instances = places.Length,
            ValuesEach = values.Length / places.Length
        });
    }

    /// <summary>Sets a value that every shader can read from here on; see <see cref="ShaderGlobals"/>.</summary>
    public void SetGlobal(ShaderProperty property, Vector4 value) => SetGlobal(property, new ReadOnlySpan<Vector4>(in value));

    public void SetGlobal(ShaderProperty property, in Matrix4x4 value) =>
        SetGlobal(property, MemoryMarshal.Cast<Matrix4x4, Vector4>(new ReadOnlySpan<Matrix4x4>(in value)));

    public void SetGlobal(ShaderProperty property, ReadOnlySpan<Vector4> values)
    {
        Add(new Command(CommandKind.Global) { A = property.Number, B = _numbers.Count, C = values.Length });
        _numbers.AddRange(values);
    }

    public void SetTexture(ShaderProperty property, Texture? texture) =>
        Add(new Command(CommandKind.GlobalTexture) { First = texture, A = property.Number });

    /// <summary>Copies the largest mip level of a texture to another texture of the same size and format.</summary>
    public void Copy(Texture source, Texture target) => Add(new Command(CommandKind.Copy) { First = source, Second = target });

    /// <summary>Generates the smaller mip levels from the largest one.</summary>
    public void MakeMips(Texture texture) => Add(new Command(CommandKind.MakeMips) { First = texture });

    /// <summary>Names the following commands, for the driver's messages, for timing and for frame debuggers.</summary>
    public void PushDebugGroup(string scope) => Add(new Command(CommandKind.Open) { First = scope });
    public void Close() => Add(new Command(CommandKind.Close));

    /// <summary>Removes all commands beyond this number, after a failure: half a pass is worse than none.</summary>
    internal void Truncate(int length) => CollectionsMarshal.SetCount(_commands, length);

    private void Add(in Command command) => _commands.Add(command);

    private void AddRows(in Matrix4x4 matrix)
    {
        _numbers.Add(new Vector4(matrix.M11, matrix.M21, matrix.M31, matrix.M41));
        _numbers.Add(new Vector4(matrix.M12, matrix.M22, matrix.M32, matrix.M42));
        _numbers.Add(new Vector4(matrix.M13, matrix.M23, matrix.M33, matrix.M43));
    }
}

internal enum CommandKind : byte { Target, TwoTargets, Clip, Area, FillColor, ClearDepth, View, PlainView, Draw, Screen, Mesh, Global, GlobalTexture, Copy, MakeMips, Open, Close }

/// <summary>One command. The meaning of the fields depends on its kind; see the methods of <see cref="CommandList"/>.</summary>
internal struct Command(CommandKind kind)
{
    public readonly CommandKind Kind = kind;
    public int A;
    public int B;
    public int C;
    public int D;
    public int Instances;
    public int ValuesEach;
    public object? First;
    public object? Second;
    public Vector4 Value;
    public BufferRange Range;
}
