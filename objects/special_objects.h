#pragma once

// Enters the kinds of objects of this room where pages and files make theirs.
void EnterSpecialObjects();
