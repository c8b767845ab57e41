global using System.Numerics;
global using Vantrel.Engine;
global using Vantrel.Protocol;
global using static System.MathF;
