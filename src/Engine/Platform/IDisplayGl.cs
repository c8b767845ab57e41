namespace Vantrel.Engine;

/// <summary>
/// The OpenGL contexts of a window. There are two, which share textures and buffers: one draws the game, on the thread that
/// opened the window. The other is for painting the interface, which therefore cannot disturb the game's state.
/// </summary>
public interface IDisplayGl
{
    /// <summary>Name of the GPU.</summary>
    string Renderer { get; }

    /// <summary>
    /// Address of an OpenGL function, or 0. Only names that begin with "gl" are looked up: for others drivers invent addresses.
    /// </summary>
    nint FindFunction(string name);

    /// <summary>
    /// Makes the interface's context current on this thread, until <see cref="RestoreContext"/>. Calls may be nested. Waits while
    /// another thread uses the context.
    /// </summary>
    void MakeUiContextCurrent();

    /// <summary>
    /// Restores the context that was current before. On a thread without one, the interface's context stays current until
    /// <see cref="ReleaseUiContext"/>. The GPU may still be executing the commands.
    /// </summary>
    void RestoreContext();

    /// <summary>Releases the interface's context for other threads. Must be called on the thread where it has stayed current.</summary>
    void ReleaseUiContext();
}
