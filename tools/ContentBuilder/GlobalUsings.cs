global using System.Numerics;
global using Vantrel.Engine;
global using static System.MathF;
