/*
 * Builds one variant of a shader pass into an OpenGL program, and sends it the global values it
 * uses. Begin reads the sources and starts a GlBuild, IsBuilt polls it, and Finish swaps the
 * result in and lists its uniforms through ReadUniforms; Build does both steps at once. Use then
 * binds the program before draw calls and sends only the values that have changed. Because Number
 * changes only after a successful build, the previous program stays usable while a new one
 * compiles or if it fails.
 */
using System.Text;
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>A linked shader program. An edited source replaces it only if it compiles.</summary>
internal sealed unsafe class GlProgram(GL gl, GlProgramCache? cache, Shader shader, int pass, ulong switches) : ShaderProgram(shader, pass, switches)
{
    private const string MaterialPlace = "materialPlace";

    private readonly List<Uniform> _uniforms = [];
    /// <summary>
    /// Stays -1 if the program has no such uniform, and SetMaterial then does nothing.
    /// </summary>
    private int _materialLocation = -1;
    /// <summary>
    /// The value of Number at the last call of Use, which reveals a program that was replaced
    /// since.
    /// </summary>
    private uint _usedNumber;
    private GlBuild? _build;

    public uint Number { get; private set; }

    /// <summary>Names of shader and pass, and the keywords that are on.</summary>
    public string Name => $"{Shader.Name}.{Pass.Tag}[{string.Join(' ', Shader.NamesOf(KeywordMask))}]";
    public override bool Works => Number != 0;

    /// <summary>Source files of the program, with all files that they include.</summary>
    public HashSet<string> Files { get; } = [];

    /// <summary>Whether <see cref="Begin"/> was called without <see cref="Finish"/>.</summary>
    public bool IsBuilding => _build is not null;

    /// <summary>Builds the program from its files. Returns what is wrong with them, or null.</summary>
    public string? Build()
    {
        Begin();
        return Finish();
    }

    /// <summary>Starts to build the program. The driver may compile many programs in parallel.</summary>
    public void Begin()
    {
        Files.Clear();
        // A build still under way is based on older sources, so it is dropped.
        _build?.Cancel();
        try
        {
            _build = new GlBuild(gl, cache, ReadTexts());
        }
        catch (ShaderFileException e)
        {
            // A file that can't be read becomes a failed build, so its message comes out of Finish
            // as a compile error does.
            _build = new GlBuild(gl, e.Message);
        }
    }

    /// <summary>The source of each stage, read anew.</summary>
    public (ShaderType Stage, ShaderSource Text)[] ReadTexts()
    {
        // For a pass with the tag "shadow", the sources see PASS_SHADOW, the names of the active
        // keywords and the name of their own stage, such as VERTEX.
        string[] defines = [$"PASS_{Pass.Tag.ToUpperInvariant()}", .. Shader.NamesOf(KeywordMask)];
        // This pattern matches only if the pass has tessellation stages; without them, the program
        // has two stages.
        return Pass.Tessellation is var (control, evaluation)
            ? [Stage(ShaderType.VertexShader, Pass.Vertex, "VERTEX"), Stage(ShaderType.TessControlShader, control, "CONTROL"),
                Stage(ShaderType.TessEvaluationShader, evaluation, "EVALUATION"), Stage(ShaderType.FragmentShader, Pass.Fragment, "FRAGMENT")]
            : [Stage(ShaderType.VertexShader, Pass.Vertex, "VERTEX"), Stage(ShaderType.FragmentShader, Pass.Fragment, "FRAGMENT")];

        (ShaderType, ShaderSource) Stage(ShaderType stage, string file, string name)
        {
            var text = new ShaderSource(Shader, file, [.. defines, name]);
            Files.UnionWith(text.Files);
            return (stage, text);
        }
    }

    /// <summary>False while the driver reports that it is still compiling.</summary>
    public bool IsBuilt(bool canAsk) => _build is null || _build.IsDone(canAsk);

    /// <summary>
    /// Needs a call of Begin first, since each build can be finished only once. On a fault, the old
    /// program and its uniforms stay as they were.
    /// </summary>
    public string? Finish()
    {
        GlBuild build = _build!;
        // Cleared before Delete is called below, which would otherwise cancel the very build that
        // is being finished.
        _build = null;
        if (build.Finish() is { } fault)
            return fault;

        Delete();
        Number = build.Program;
        Version++;
        ReadUniforms();
        return null;
    }

    /// <summary>Tells a fullscreen pass the index of its material's values.</summary>
    public void SetMaterial(uint place)
    {
        if (_materialLocation >= 0)
            gl.ProgramUniform1(Number, _materialLocation, place);
    }

    /// <summary>Binds the program for the next draw calls, with the current global values.</summary>
    public void Use(bool isCurrent)
    {
        // The caller may be right that this program is bound, yet a reload has given it a new
        // number. If 7 was bound and Number is now 9, it has to be bound again.
        if (!isCurrent || _usedNumber != Number)
            gl.UseProgram(Number);
        _usedNumber = Number;
        foreach (Uniform uniform in _uniforms)
        {
            // Looked up again on each use until the global value exists, then kept. Until then the
            // uniform holds the value it had after linking.
            uniform.Value ??= ShaderGlobals.Find(uniform.Property);
            if (uniform.Value is { } value && value.Version != uniform.Version)
            {
                uniform.Version = value.Version;
                Send(uniform, value.Data);
            }
        }
    }

    /// <summary>
    /// Also drops an unfinished build. Calling it twice does no harm, as Number is then 0.
    /// </summary>
    public void Delete()
    {
        _build?.Cancel();
        _build = null;
        if (Number != 0)
            gl.DeleteProgram(Number);
        Number = 0;
    }

    /// <summary>Textures that the shader declares come from the material, global values from <see cref="ShaderGlobals"/>.</summary>
    private void ReadUniforms()
    {
        // A new program starts with its own default values, so the list is made anew, without the
        // versions that were sent to the old one.
        _uniforms.Clear();
        Samplers.Clear();
        Reads = PassInputs.None;
        gl.GetProgram(Number, ProgramPropertyARB.ActiveUniforms, out int count);
        _materialLocation = gl.GetUniformLocation(Number, MaterialPlace);
        byte* text = stackalloc byte[256];
        for (uint i = 0; i < count; i++)
        {
            uint length;
            int size;
            UniformType type;
            gl.GetActiveUniform(Number, i, 256, &length, &size, &type, text);
            string name = Encoding.ASCII.GetString(text, (int)length);
            int location = gl.GetUniformLocation(Number, name);
            // Members of uniform blocks have no location and can't be set here. The material's
            // index is set by SetMaterial.
            if (location < 0 || location == _materialLocation)
                continue;

            // OpenGL reports an array by its first element, so "lights[0]" becomes "lights", the
            // name of the property.
            ShaderProperty property = ShaderProperty.Id(name.Replace("[0]", ""));
            if (ShapeOf(type) is { } shape)
            {
                Reads |= property == SceneDepth ? PassInputs.SceneDepth : property == SceneColor ? PassInputs.SceneColor : PassInputs.None;
                // Each sampler reads the texture unit that equals its index in Samplers: the first
                // reads unit 0, the second unit 1.
                gl.ProgramUniform1(Number, location, Samplers.Count);
                // The index is -1 for a texture that the shader's layout doesn't list.
                Samplers.Add(new ShaderSampler(property, Array.FindIndex(Shader.Layout.Textures, t => t.Id == property), shape, Compares(type)));
            }
            else
            {
                _uniforms.Add(new Uniform(property, location, type, size));
            }
        }
    }

    /// <summary>
    /// Data must hold at least one vector. Smaller types take their components from the first one,
    /// and an int drops the fraction.
    /// </summary>
    private void Send(Uniform uniform, Vector4[] data)
    {
        int location = uniform.Location;
        Vector4 first = data[0];
        switch (uniform.Type)
        {
            case UniformType.Float:
                gl.ProgramUniform1(Number, location, first.X);
                break;
            case UniformType.Int:
                gl.ProgramUniform1(Number, location, (int)first.X);
                break;
            case UniformType.FloatVec2:
                gl.ProgramUniform2(Number, location, first.X, first.Y);
                break;
            case UniformType.FloatVec3:
                gl.ProgramUniform3(Number, location, first.X, first.Y, first.Z);
                break;
            case UniformType.FloatVec4:
                // The smaller count wins: an array of 4 given 6 vectors takes 4, and given 2 it
                // keeps its old values in the rest.
                fixed (Vector4* values = data)
                    gl.ProgramUniform4(Number, location, (uint)Math.Min(uniform.Size, data.Length), (float*)values);
                break;
            case UniformType.FloatMat4:
                // Four vectors make a matrix, so 8 vectors fill two. They are not transposed: each
                // vector becomes a column in the shader.
                fixed (Vector4* values = data)
                    gl.ProgramUniformMatrix4(Number, location, (uint)Math.Min(uniform.Size, data.Length / 4), false, (float*)values);
                break;
        }
    }

    /// <summary>
    /// Null means that the uniform is no texture, and ReadUniforms then treats it as a global
    /// value.
    /// </summary>
    private static TextureShape? ShapeOf(UniformType type) => type switch
    {
        UniformType.Sampler2D or UniformType.Sampler2DShadow => TextureShape.Flat,
        UniformType.Sampler2DArray or UniformType.Sampler2DArrayShadow => TextureShape.Array,
        UniformType.SamplerCube => TextureShape.Cube,
        UniformType.Sampler3D => TextureShape.Volume,
        _ => null
    };

    /// <summary>
    /// These samplers return the result of a depth comparison instead of the stored depth.
    /// </summary>
    private static bool Compares(UniformType type) => type is UniformType.Sampler2DShadow or UniformType.Sampler2DArrayShadow;

    private sealed class Uniform(ShaderProperty property, int location, UniformType type, int size)
    {
        public readonly ShaderProperty Property = property;
        public readonly int Location = location;
        public readonly UniformType Type = type;
        public readonly int Size = size;
        public ShaderGlobals.GlobalValue? Value;
        /// <summary>
        /// Version of the global value that was last sent to the program.
        /// </summary>
        public int Version;
    }
}
