namespace Vantrel.Engine;

/// <summary>The interface as the renderer knows it: a finished picture that lies over the scene.</summary>
public interface IUiOverlay
{
    /// <summary>
    /// Told on the main thread, with the game's OpenGL context current, when all cameras that draw into textures are done.
    /// The interface may show these textures, so it begins to paint now, while the scene is drawn.
    /// </summary>
    void BeginPicture();

    /// <summary>
    /// The picture of this frame. The renderer asks for it on the main thread, with the game's OpenGL context current,
    /// as late as it can: the interface may still be painted on another thread, and the call waits for that.
    /// </summary>
    UiFrame FinishPicture();
}

/// <summary>
/// A picture to lay over the whole window after tone mapping: one triangle, no depth test, blending with
/// (ONE, ONE_MINUS_SRC_ALPHA) and without any conversion of colours.
/// </summary>
/// <param name="Texture">OpenGL name of an RGBA texture as large as the window, its colours multiplied with their alpha; 0 if there is nothing to draw.</param>
/// <param name="IsTopRowFirst">True if the texture's first row belongs to the top of the window, which is upside down for OpenGL.</param>
public readonly record struct UiFrame(uint Texture, bool IsTopRowFirst);
