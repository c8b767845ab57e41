namespace Vantrel.Engine;

/// <summary>
/// The OpenGL side of a window. It has two contexts that share textures and buffers: one draws the game, on the thread
/// that opened the window, the other belongs to the painter of the interface, who then cannot disturb the game's state.
/// </summary>
public interface IDisplayGl
{
    /// <summary>The name of the graphics card.</summary>
    string Renderer { get; }

    /// <summary>The address of an OpenGL function, or 0. Only names that begin with "gl" are looked up: for others drivers invent addresses.</summary>
    nint FindFunction(string name);

    /// <summary>
    /// Makes the painter's context current on this thread, until <see cref="RestoreContext"/>. Calls may be nested.
    /// While another thread is in there, this one waits.
    /// </summary>
    void MakeUiContextCurrent();

    /// <summary>
    /// Puts back what was current before; on a thread that had nothing, the painter's context stays until <see cref="ReleaseUiContext"/>.
    /// The card may still be at work on what was painted.
    /// </summary>
    void RestoreContext();

    /// <summary>Lets other threads have the painter's context. Called on the thread that it has stayed on.</summary>
    void ReleaseUiContext();
}
