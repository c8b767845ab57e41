namespace Vantrel.Engine;

/// <summary>The interface as the renderer sees it: a finished frame that is drawn over the scene.</summary>
public interface IUiOverlay
{
    /// <summary>
    /// Called on the main thread, with the game's OpenGL context current, when all cameras that draw into textures are done. The
    /// interface may show these textures, so it can begin to paint now, while the scene is drawn.
    /// </summary>
    void BeginPicture();

    /// <summary>
    /// Returns the frame of the interface. Called on the main thread, with the game's OpenGL context current, as late as
    /// possible: the interface may still be painted on another thread, and the call waits for that.
    /// </summary>
    UiFrame FinishPicture();
}

/// <summary>
/// A frame to draw over the whole window after tone mapping: one triangle, no depth test, blending with (ONE,
/// ONE_MINUS_SRC_ALPHA) and without any colour conversion.
/// </summary>
/// <param name="Texture">OpenGL name of an RGBA texture with premultiplied alpha, as large as the window; 0 if there is nothing to draw.</param>
/// <param name="IsTopRowFirst">True if the texture's first row is the top of the window, which is upside down for OpenGL.</param>
public readonly record struct UiFrame(uint Texture, bool IsTopRowFirst);
