/*
 * Translates the cursors that elements request into shapes for the window. The toolkit gets a
 * UiCursor from the factory and hands it to UiTopLevel.SetCursor, which raises CursorChanged with
 * its shape.
 */
using Avalonia;
using Avalonia.Input;
using Avalonia.Media.Imaging;
using Avalonia.Platform;

namespace Vantrel.Engine;

/// <summary>Cursor that an element asks for. The window draws it, so only the shape matters.</summary>
internal sealed record UiCursor(CursorShape Shape) : ICursorImpl
{
    public void Dispose() { }
}

internal sealed class UiCursors : ICursorFactory
{
    /// <summary>
    /// Several types can share a shape: LeftSide and RightSide both give SizeAcross. Types without
    /// a case, such as the corners, give the arrow.
    /// </summary>
    public ICursorImpl GetCursor(StandardCursorType cursorType) => new UiCursor(cursorType switch
    {
        StandardCursorType.Ibeam => CursorShape.Text,
        StandardCursorType.Hand => CursorShape.Hand,
        StandardCursorType.Cross => CursorShape.Cross,
        StandardCursorType.Wait or StandardCursorType.AppStarting => CursorShape.Wait,
        StandardCursorType.No => CursorShape.Forbidden,
        StandardCursorType.SizeAll or StandardCursorType.DragMove => CursorShape.SizeAll,
        StandardCursorType.SizeWestEast or StandardCursorType.LeftSide or StandardCursorType.RightSide => CursorShape.SizeAcross,
        StandardCursorType.SizeNorthSouth or StandardCursorType.TopSide or StandardCursorType.BottomSide => CursorShape.SizeUpDown,
        _ => CursorShape.Arrow
    });

    /// <summary>
    /// The picture and its hot spot are ignored.
    /// </summary>
    public ICursorImpl CreateCursor(Bitmap cursor, PixelPoint hotSpot) => new UiCursor(CursorShape.Arrow);
}
