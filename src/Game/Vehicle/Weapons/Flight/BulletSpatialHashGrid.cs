/*
 * Sorts projectiles into square cells by X and Z, so that a radius search visits a few cells
 * instead of the whole list. BulletManager calls Rebuild after each round of moves, and Query
 * reads that snapshot until the next one. A projectile recycled in between therefore stays in its
 * cell.
 */
namespace Vantrel.Core;

/// <summary>Spatial hash grid of the projectiles, for radius queries. Ignores height.</summary>
public sealed class BulletSpatialHashGrid(float cellSize = BulletSpatialHashGrid.DefaultCellSize)
{
    public const float DefaultCellSize = 50;

    private readonly Dictionary<(int X, int Z), List<BulletComponent>> _cells = [];
    private readonly Stack<List<BulletComponent>> _listPool = [];

    public void Rebuild(List<BulletComponent> bullets)
    {
        Clear();
        foreach (BulletComponent bullet in bullets)
        {
            (int, int) key = (Cell(bullet.Position.X), Cell(bullet.Position.Z));
            if (!_cells.TryGetValue(key, out List<BulletComponent>? cell))
                _cells.Add(key, cell = _listPool.Count > 0 ? _listPool.Pop() : []);
            cell.Add(bullet);
        }
    }

    /// <summary>Adds all flying projectiles of the cells that the bounds of a circle touch.</summary>
    public void Query(Vector3 centre, float radius, List<BulletComponent> results)
    {
        for (int x = Cell(centre.X - radius); x <= Cell(centre.X + radius); x++)
        {
            for (int z = Cell(centre.Z - radius); z <= Cell(centre.Z + radius); z++)
            {
                if (!_cells.TryGetValue((x, z), out List<BulletComponent>? cell))
                    continue;

                foreach (BulletComponent bullet in cell)
                {
                    if (bullet.IsInitialized)
                        results.Add(bullet);
                }
            }
        }
    }

    public void Clear()
    {
        foreach (List<BulletComponent> cell in _cells.Values)
        {
            // Rebuild fills a pooled list without emptying it, so that must happen here.
            cell.Clear();
            _listPool.Push(cell);
        }

        _cells.Clear();
    }

    /// <summary>
    /// Rounds down, because a plain cast would put -10 and 10 in the same cell; with cells of 50
    /// they give -1 and 0.
    /// </summary>
    private int Cell(float metres) => (int)MathF.Floor(metres / cellSize);
}
