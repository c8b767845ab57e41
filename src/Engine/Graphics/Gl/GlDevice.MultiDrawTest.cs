using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

// Most of the scene is drawn by multi-draw indirect: one call draws a list of meshes from different offsets of the same buffers. Some
// drivers mix these offsets up, without an error: https://github.com/baldurk/renderdoc/issues/912
public sealed unsafe partial class GlDevice
{
    /// <summary>Side of the test image in pixels. Each pixel has a triangle of its own.</summary>
    private const int ProofSide = 16;

    /// <summary>Number of triangles that share a first vertex, and differ by their indices.</summary>
    private const int ShapesPerStart = 4;

    private const string ProofVertex = """
        #version 440 core
        layout(location = 0) in vec3 position;
        layout(location = 5) in uint number;
        flat out uint seen;
        void main()
        {
            seen = number;
            gl_Position = vec4(position, 1.0);
        }
        """;

    private const string ProofFragment = """
        #version 440 core
        flat in uint seen;
        layout(location = 0) out vec4 color;
        void main()
        {
            color = vec4(float(seen) / 255.0);
        }
        """;

    /// <summary>
    /// Draws with one call, as scenes are drawn, and checks whether each triangle is in its pixel and has the right instances. That is
    /// quick, so every start tests again, and a changed driver is noticed.
    /// </summary>
    private bool TestMultiDraw()
    {
        const int shapes = ProofSide * ProofSide;
        Span<MeshVertex> vertices = Allocate<MeshVertex>(3 * shapes, out BufferRange vertexRange);
        Span<int> indices = Allocate<int>(3 * ShapesPerStart, out BufferRange indexRange);
        Span<int> numbers = Allocate<int>(2 * shapes, out BufferRange numberRange);
        Span<DrawCommand> commands = Allocate<DrawCommand>(shapes, out BufferRange commandRange);
        Span<byte> wanted = stackalloc byte[shapes];
        for (int i = 0; i < indices.Length; i++)
            indices[i] = i;
        for (int i = 0; i < numbers.Length; i++)
            numbers[i] = NumberAt(i);
        for (int i = 0; i < shapes; i++)
        {
            // A triangle that covers the centre of its pixel, and of no other.
            var corner = new Vector3(i % ProofSide, i / ProofSide, 0);
            vertices[3 * i] = At(corner);
            vertices[3 * i + 1] = At(corner + new Vector3(1.4f, 0, 0));
            vertices[3 * i + 2] = At(corner + new Vector3(0, 1.4f, 0));

            int instances = 1 + i % 2, offset = i % ShapesPerStart;
            commands[i] = new DrawCommand
            {
                Indices = 3,
                Instances = instances,
                FirstIndex = indexRange.Offset / sizeof(int) + 3 * offset,
                FirstVertex = 3 * (i - offset),
                FirstVisible = 2 * i
            };

            // One or two instances draw each triangle, and the last one is visible.
            wanted[i] = (byte)NumberAt(2 * i + instances - 1);
        }

        uint program = BuildProof(), frame = State.CreateFramebuffer(), target = Gl.GenRenderbuffer();
        Gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, target);
        Gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, InternalFormat.Rgba8, ProofSide, ProofSide);
        Gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, RenderbufferTarget.Renderbuffer, target);
        Gl.Viewport(0, 0, ProofSide, ProofSide);
        Fill(Vector4.Zero);

        State.Use(DrawState.Screen);
        Gl.UseProgram(program);
        Gl.BindVertexArray(_meshFormat);
        Gl.BindVertexBuffer(VertexStream, ((GlBuffer)vertexRange.Buffer).Number, vertexRange.Offset, (uint)sizeof(MeshVertex));
        Gl.BindVertexBuffer(VisibleStream, ((GlBuffer)numberRange.Buffer).Number, numberRange.Offset, sizeof(int));
        Gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, ((GlBuffer)indexRange.Buffer).Number);
        Gl.BindBuffer(BufferTargetARB.DrawIndirectBuffer, ((GlBuffer)commandRange.Buffer).Number);
        Gl.MultiDrawElementsIndirect(PrimitiveType.Triangles, DrawElementsType.UnsignedInt, (void*)(nint)commandRange.Offset, shapes, 0);

        Span<byte> seen = stackalloc byte[shapes];
        fixed (byte* pixels = seen)
            Gl.ReadPixels(0, 0, ProofSide, ProofSide, GLEnum.Red, GLEnum.UnsignedByte, pixels);

        State.RestoreFramebuffer();
        State.Delete(frame);
        Gl.DeleteRenderbuffer(target);
        Gl.UseProgram(0);
        Gl.DeleteProgram(program);
        return seen.SequenceEqual(wanted);

        static int NumberAt(int offset) => 1 + offset * 37 % 251;

        static MeshVertex At(Vector3 pixel) => new() { Position = new Vector3(pixel.X * 2 / ProofSide - 1, pixel.Y * 2 / ProofSide - 1, 0.5f) };
    }

    private uint BuildProof()
    {
        uint program = Gl.CreateProgram();
        foreach ((ShaderType stage, string text) in ((ShaderType, string)[])[(ShaderType.VertexShader, ProofVertex), (ShaderType.FragmentShader, ProofFragment)])
        {
            uint shader = Gl.CreateShader(stage);
            Gl.ShaderSource(shader, text);
            Gl.CompileShader(shader);
            Gl.AttachShader(program, shader);

            // This only marks the shader: the driver deletes it together with the program.
            Gl.DeleteShader(shader);
        }

        Gl.LinkProgram(program);
        return program;
    }
}
