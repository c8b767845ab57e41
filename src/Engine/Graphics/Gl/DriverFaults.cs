using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>
/// OpenGL functions that some drivers offer but get wrong. There is a safe way for each that costs nothing, so it is used on every GPU:
/// bind the object, then change it. Looking up one of these functions throws on any machine. A row may go when nobody has such a driver any
/// more.
/// </summary>
internal static class DriverFaults
{
    private const string Workarounds = "https://doc.magnum.graphics/magnum/opengl-workarounds.html";

    private static readonly (string Functions, string Fault, string Source)[] Faults =
    [
        ("glClearNamedFramebuffer", "Intel on Windows clears nothing", "https://github.com/MCRcortex/voxy/issues/656"),
        ("glBlitNamedFramebuffer", "Intel on Windows takes the wrong mean of samples", "https://github.com/neo-mashiro/sketchpad/issues/3"),
        ("glNamedFramebufferTexture", "Intel on Windows refuses the faces of cubes", Workarounds),
        ("glBindTextureUnit", "Intel on Windows refuses cubes", Workarounds),
        ("glTextureSubImage", "Intel on Windows refuses cubes, AMD on Windows most of their faces", Workarounds),
        ("glCompressedTextureSubImage", "Intel on Windows refuses cubes, AMD on Windows most of their faces", Workarounds),
        ("glVertexArray", "Intel on Windows reads integers of 16 bits wrongly, and at times draws nothing", Workarounds),
        ("glNamedBuffer", "meshes flicker with Intel on Windows, and with NVIDIA 566 to 572", Workarounds)
    ];

    public static GL Avoid(Func<string, nint> findFunction) => GL.GetApi(name =>
    {
        foreach ((string functions, string fault, string source) in Faults)
        {
            if (name.StartsWith(functions, StringComparison.Ordinal))
                throw new NotSupportedException($"{name} is not to be used: {fault}. See {source}");
        }

        return findFunction(name);
    });
}
