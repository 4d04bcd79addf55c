#pragma once
// What most files of the screens include.
#include <QApplication>
#include <QGraphicsObject>
#include <QGraphicsScene>
#include <QGraphicsSceneMouseEvent>
#include <QGraphicsView>
#include <QPainter>
#include <QPointer>
#include <QWidget>

#include "pch.hpp"
