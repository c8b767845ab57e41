/*
 * Each late update walks the game mode's units, projects a selected unit's position and order
 * destination into the marker layer, and passes both points to an OrderLine, which moves its
 * controls through matrices. LineOf creates that object on first need and _lines keeps it for
 * reuse, so a unit that loses its order or selection only has its line hidden.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Draws a line from each selected unit to its destination.</summary>
public sealed class CommanderRtsOrderLineComponent : CommanderRtsComponent, ILateUpdatable
{
    /// <summary>In metres above the ground.</summary>
    private const float StartHeight = 1.2f, EndHeight = 0.15f;

    private readonly Dictionary<CommanderPreviewInfo, OrderLine> _lines = [];

    public void LateUpdate(float dt)
    {
        if (!IsBattle || !WorldUIProjector.TryBegin(view.MarkerLayer, out WorldUIProjector projector))
            return;

        foreach (CommanderPreviewInfo unit in gameMode.Units)
        {
            // Keep lines with an end outside the screen: they still show the direction.
            if (unit.HasMoveOrder && unit.IsAlive && gameMode.SelectedUnits.Contains(unit) &&
                projector.TryProject(unit.GetPosition() + Vector3.UnitY * StartHeight, float.PositiveInfinity, out Vector2 start) &&
                projector.TryProject(unit.OrderDestination + Vector3.UnitY * EndHeight, float.PositiveInfinity, out Vector2 end))
            {
                LineOf(unit).Show(start, end);
            }
            else
            {
                // A unit that has not needed a line yet has no entry, so nothing is created just
                // to be hidden.
                _lines.GetValueOrDefault(unit)?.Hide();
            }
        }
    }

    private OrderLine LineOf(CommanderPreviewInfo unit)
    {
        if (_lines.TryGetValue(unit, out OrderLine? line))
            return line;

        Control root = RootUI.GetTemplate("tpl-rts-order-line")!.CloneInto(view.MarkerLayer);
        return _lines[unit] = new OrderLine(root);
    }

    /// <summary>Uses transforms instead of sizes: forty lines must not cause a layout in every frame.</summary>
    private sealed class OrderLine
    {
        private readonly Control _root;
        private readonly MatrixTransform _stretch = new(), _end = new();
        private readonly double _unitLength;
        /// <summary>
        /// Rounded ends for which the matrices were last set, null before the first Show. Hide
        /// leaves it alone, since the matrices stay valid while the root is invisible.
        /// </summary>
        private (Vector2 Start, Vector2 End)? _applied;

        public OrderLine(Control root)
        {
            _root = root;
            Control line = root.Part<Control>("line");
            // The template must set Width explicitly: it is NaN otherwise, and so would be the
            // scale computed from it.
            _unitLength = line.Width;
            line.RenderTransform = root.Part<Control>("shadow").RenderTransform = _stretch;
            root.Part<Control>("target").RenderTransform = _end;
        }

        public void Show(Vector2 start, Vector2 end)
        {
            _root.IsVisible = true;
            (start, end) = (Vector2.Round(start), Vector2.Round(end));
            if (_applied == (start, end))
                return;

            _applied = (start, end);
            Vector2 delta = end - start;
            // Applied from left to right: stretch along x, turn, then move to the start. With a
            // template width of 100, start (10, 20) and end (10, 220), delta is (0, 200): scale 2,
            // a quarter turn, translation (10, 20).
            _stretch.Matrix = Matrix.CreateScale(delta.Length() / _unitLength, 1) * Matrix.CreateRotation(Math.Atan2(delta.Y, delta.X)) * Matrix.CreateTranslation(start.X, start.Y);
            _end.Matrix = Matrix.CreateTranslation(end.X, end.Y);
        }

        public void Hide() => _root.IsVisible = false;
    }
}
